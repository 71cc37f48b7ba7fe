const misses: string[] = [];

export function getMedian(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)];
}

/** Tells how many times as long as a plain page the player takes, and remembers when that is too much. */
export function reportRatio(
  name: string,
  player: number[],
  plain: number[],
  goal: number,
  plainName = 'plain DOM',
): void {
  const [playerTime, plainTime] = [player, plain].map(getMedian);
  const ratio = playerTime / plainTime;
  const times = `${playerTime.toFixed(1)} to ${plainTime.toFixed(1)} ms`;
  report(name, `${ratio.toFixed(1)} times ${plainName} (${times})`, ratio <= goal, `${goal} times`);
}

/** Tells how long something takes by itself. */
export function reportTime(name: string, times: number[], goal: number): void {
  const time = getMedian(times);
  report(name, `${time.toFixed(0)} ms`, time <= goal, `${goal} ms`);
}

function report(name: string, result: string, isReached: boolean, goal: string): void {
  console.log(`${name}: ${result}`);
  if (!isReached) {
    misses.push(`${name}: ${result}, and the goal is at most ${goal}.`);
  }
}

export function concludeReport(): void {
  if (misses.length > 0) {
    console.error(['Too slow:', ...misses].join('\n'));
    process.exitCode = 1;
  }
}
