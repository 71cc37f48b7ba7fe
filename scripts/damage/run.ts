// Sends damaged requests to the servers: `npm run damage -- --inputs 2000 --seed 1`.
import { parseArgs } from 'node:util';
import { sendDamagedRequests } from './request-run.ts';
import { validRequests } from './valid-requests.ts';

const { values: options } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    inputs: { type: 'string', default: '2000' },
  },
});
const print = console.log;
// The servers report each of the failures themselves.
console.log = console.warn = console.error = () => {};

const rounds = Math.ceil(Number(options.inputs) / validRequests.length);
let failures = 0;
for (let seed = Number(options.seed); seed < Number(options.seed) + rounds; seed++) {
  for (const fault of await sendDamagedRequests(seed)) {
    failures++;
    print(`Seed ${seed}: ${fault}`);
  }
}
print(`${rounds * validRequests.length} damaged requests: ${failures} went wrong`);
process.exit(failures > 0 ? 1 : 0);
