import { isDeepStrictEqual } from 'node:util';
import { ON_ITS_WAY } from './contents.ts';
import type { Content } from './contents.ts';

/** A change that follows another one closely is dated later than it happened, on each side. */
const DATING_SECONDS = 62;

interface Version {
  /** In seconds of the true time. */
  time: number;
  content: Content;
  /** Those that whoever made the change could not fetch. */
  absentPictures: string[];
}

/** What each document was after each of its changes, whoever made it. */
export class Versions {
  private readonly versions = new Map<string, Version[]>();
  /** Where a device deleted, which is undone, nobody knows which change counts. */
  private readonly disputed = new Set<string>();

  add(label: string, version: Version): void {
    this.versions.set(label, [...(this.versions.get(label) ?? []), version]);
  }

  dispute(label: string): void {
    this.disputed.add(label);
  }

  /** Fails unless each document is as its latest change left it, whole. */
  check(contents: Map<string, Content>): void {
    for (const [label, versions] of this.versions) {
      const content = contents.get(label);
      if (!content || content.customer === ON_ITS_WAY) {
        throw new Error(`${label} or its customer never arrived`);
      }
      const times = versions
        .filter((version) => isDeepStrictEqual(complete(version, content, versions), content))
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

/** The version with what its author could not know, if that may have become of it. */
function complete(version: Version, { customer, pictures }: Content, versions: Version[]): Content {
  const completed = { ...version.content };
  // Somebody has made the link that was on its way.
  if (completed.customer === ON_ITS_WAY && versions.some((other) => hasLink(other, customer))) {
    completed.customer = customer;
  }
  if (version.absentPictures.length > 0 && arePossible(pictures ?? [], version, versions)) {
    completed.pictures = pictures;
  }
  return completed;
}

function hasLink({ content }: Version, customer: string | undefined): boolean {
  return !!customer && content.customer === customer;
}

/**
 * Nobody can send a picture that could not be fetched, or say that it is still wanted: the back end leaves
 * alone what it has. So the pictures of the author are there, and those that nobody has taken away.
 */
function arePossible(
  pictures: string[],
  { content, absentPictures }: Version,
  versions: Version[],
): boolean {
  const own = content.pictures?.filter((picture) => !absentPictures.includes(picture));
  const others = pictures.filter((picture) => !own?.includes(picture));
  const missing = absentPictures.filter((picture) => !pictures.includes(picture));
  return (
    isDeepStrictEqual(
      pictures.filter((picture) => own?.includes(picture)),
      own,
    ) &&
    others.every((picture) => versions.some((version) => hasPicture(version, picture))) &&
    missing.every((picture) => isTakenAway(picture, versions))
  );
}

function isTakenAway(picture: string, versions: Version[]): boolean {
  const first = versions.findIndex((version) => hasPicture(version, picture));
  return versions.slice(first).some((version) => !hasPicture(version, picture));
}

function hasPicture({ content }: Version, picture: string): boolean {
  return !!content.pictures?.includes(picture);
}
