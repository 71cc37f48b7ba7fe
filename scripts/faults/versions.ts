import { isDeepStrictEqual } from 'node:util';
import { ON_ITS_WAY } from './contents.ts';
import type { Content } from './contents.ts';

/** A change that follows another one closely is dated later than it happened, on each side. */
const DATING_SECONDS = 62;

interface Version {
  /** In seconds of the true time. */
  time: number;
  content: Content;
}

/** What each document was after each of its changes, whoever made it. */
export class Versions {
  private readonly versions = new Map<string, Version[]>();
  /** Where a device deleted, which is undone, nobody knows which change counts. */
  private readonly disputed = new Set<string>();

  add(label: string, time: number, content: Content): void {
    this.versions.set(label, [...(this.versions.get(label) ?? []), { time, content }]);
  }

  dispute(label: string): void {
    this.disputed.add(label);
  }

  /** Fails unless each document is as its latest change left it, whole. */
  check(contents: Map<string, Content>): void {
    for (const [label, versions] of this.versions) {
      const content = contents.get(label);
      const times = versions
        .filter((version) => isVersion(version.content, content, versions))
        .map(({ time }) => time);
      if (times.length === 0) {
        throw new Error(`nobody ever stored ${label} as it is: ${JSON.stringify(content)}`);
      }
      const latest = Math.max(...versions.map(({ time }) => time));
      if (Math.max(...times) < latest - DATING_SECONDS && !this.disputed.has(label)) {
        throw new Error(`an earlier change of ${label} counts: ${JSON.stringify(content)}`);
      }
    }
  }
}

/** A link that was on its way when somebody changed the document has to arrive: one that somebody made. */
function isVersion(version: Content, content: Content | undefined, versions: Version[]): boolean {
  if (version.customer !== ON_ITS_WAY) {
    return isDeepStrictEqual(version, content);
  }
  const customer = content?.customer;
  return (
    customer !== ON_ITS_WAY &&
    versions.some((other) => !!customer && other.content.customer === customer) &&
    isDeepStrictEqual({ ...version, customer }, content)
  );
}
