// Plays many returns to a backup: `npm run faults:backups -- --runs 200 --seed 1`. `--history` tells what came before a failure.
import { loadMemoryDevices } from '../memory-devices.ts';
import { playRuns } from '../play-runs.ts';
import { SimulatedTime } from '../simulated-time.ts';
import { BackupRun } from './backup-run.ts';

const devices = await loadMemoryDevices(2);
const failures = await playRuns(20, async (seed) => {
  await Promise.all(devices.map((device) => device.erase()));
  return new BackupRun(seed, devices, new SimulatedTime(seed));
});
process.exit(failures > 0 ? 1 : 0);
