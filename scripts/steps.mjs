import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { stripVTControlCharacters } from 'node:util';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Says what is being done and how long it took; on a failure prints its output and what to do. */
export async function step(title, work, { advice = '' } = {}) {
  const began = Date.now();
  console.log(`${title} …`);
  try {
    const result = await work();
    console.log(`  done in ${((Date.now() - began) / 1000).toFixed(1)} s`);
    printTestCounts(result);
    return result;
  } catch (error) {
    console.error(error.output ?? error.message);
    return fail(`${title} failed. ${error.advice ?? advice}`);
  }
}

export function explain(text) {
  console.log(text);
}

export function fail(sentence) {
  console.error(`\n${sentence}`);
  process.exit(1);
}

/** Runs a command line in the project's folder and answers what it printed. */
export function run(commandLine) {
  return new Promise((resolve, reject) => {
    const child = spawn(commandLine, { cwd: root, shell: true });
    const output = [];
    child.stdout.on('data', (data) => output.push(data));
    child.stderr.on('data', (data) => output.push(data));
    child.on('error', reject);
    child.on('exit', (code) => {
      const text = Buffer.concat(output).toString();
      if (code === 0) {
        resolve(text);
      } else {
        reject(Object.assign(new Error(`${commandLine} ended with ${code}`), { output: text }));
      }
    });
  });
}

function printTestCounts(output) {
  const counts =
    stripVTControlCharacters(String(output ?? '')).match(/^.*\b\d+ (passed|failed)\b.*$/gm) ?? [];
  counts.forEach((line) => console.log(`  ${line.trim()}`));
}
