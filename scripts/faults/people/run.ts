// Plays many days of several people with one tablet: `npm run faults:people -- --runs 300 --seed 1`. `--history` tells what
// came before a failure. The machine decides what comes first, so a seed seldom goes the same way twice: `--same` plays it again and again.
import { playRuns } from '../play-runs.ts';
import { loadTablet } from './load-tablet.ts';
import { WorkshopDay } from './workshop-day.ts';
import { Workshop } from './workshop.ts';

const tablet = await loadTablet();
const workshop = await Workshop.create();
const failures = await playRuns(100, (seed) => new WorkshopDay(seed, tablet, workshop));
await workshop.close();
process.exit(failures > 0 ? 1 : 0);
