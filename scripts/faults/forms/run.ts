// Plays many runs of a form that saves by itself: `npm run faults:forms -- --runs 1000 --seed 1`. `--history` tells what came before a failure.
import { playRuns } from '../play-runs.ts';
import { SimulatedTime } from '../simulated-time.ts';
import { FormRun } from './form-run.ts';
import { loadForm } from './load-form.ts';

const program = await loadForm();
const failures = await playRuns(200, async (seed) => {
  await program.erase();
  return new FormRun(seed, program, new SimulatedTime(seed));
});
process.exit(failures > 0 ? 1 : 0);
