// Plays many runs of two designers: `npm run faults:designers -- --runs 1000 --seed 1`. `--history` tells what came before a failure.
// The network decides what comes first, so a seed seldom goes the same way twice: `--same` plays it again and again.
import { buildDesigner } from '../build-device.ts';
import { loadPrograms } from '../load-programs.ts';
import { playRuns } from '../play-runs.ts';
import { DesignerRun } from './designer-run.ts';

const modules = await loadPrograms(await buildDesigner(), 3);
const programs = modules.map(({ FormDesigner }) => new FormDesigner());
const failures = await playRuns(100, (seed) => new DesignerRun(seed, programs));
process.exit(failures > 0 ? 1 : 0);
