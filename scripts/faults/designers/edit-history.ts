import type {
  AskedQuestion,
  WaitingEdit,
} from '#lib/config-management/online/testing/designer-program';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { allPieces, findTwin, readFacts } from './facts.ts';

export interface RecordedEdit {
  designer: string;
  tab: string;
  branch: string;
  content: string;
  /** The text that only this edit writes. */
  token: string;
  /** What the configuration says with the edit, and did not before. */
  added: string[];
  /** What it said before. */
  removed: string[];
  /** Places whose value comes from an origin with the edit, and before from none or another one. */
  tied: string[];
  /** Values that it took over from elsewhere: who follows an origin gets all that this says. */
  copied: string[];
  isDropped?: boolean;
  /** A push has taken it along, and may have arrived. */
  isSent?: boolean;
  /** What waited beside it and was not pushed with it. */
  leftBehind?: RecordedEdit[];
}

/** Remembers what designers did, and finds what became of it without anybody's will. */
export class EditHistory {
  private readonly edits: RecordedEdit[] = [];
  /** What somebody gave up when he was asked. */
  private givenUp = '';
  /** Pieces that somebody would rather keep than have deleted. */
  private readonly kept = new Set<string>();

  /** Then the last push counts, also against a change that it did not know. */
  private readonly takesEverything: boolean;

  constructor(server: { takesEverything: boolean }) {
    this.takesEverything = server.takesEverything;
  }

  add(edit: RecordedEdit): void {
    this.edits.push(edit);
  }

  /** Whether the edit is to be gone now, from everywhere. */
  isUndone({ token, isDropped, isSent }: RecordedEdit): boolean {
    const isCopied = this.edits.some(({ copied }) =>
      copied.some((fact) => valueOf(fact) === token),
    );
    return !!isDropped && !isSent && !isCopied;
  }

  /** Two designers may run the same migration, and one may on both branches. */
  find(designer: string, branch: string, { content }: WaitingEdit): RecordedEdit {
    return this.edits.findLast(
      (edit) => edit.content === content && edit.designer === designer && edit.branch === branch,
    ) as RecordedEdit;
  }

  /** Fails for a question that nobody but the designer himself gave reason for. */
  answer(designer: string, question: AskedQuestion, choice: 'mine' | 'theirs'): void {
    const { place, mine, theirs } = question;
    // An element that follows another one has the values of that.
    const isThere = (fact: string) => place.length < 3 || fact.includes(place[place.length - 1]);
    const author = this.edits.find(
      ({ token, added }) =>
        theirs === token && added.some((fact) => isThere(fact) && fact.startsWith(place[0])),
    )?.designer;
    if (author === designer) {
      throw new Error(`${designer} is asked about his own ${place.join(' ')}`);
    }
    const [rejected, accepted] = choice === 'mine' ? [theirs, mine] : [mine, theirs];
    this.givenUp +=
      place[1] === 'parent'
        ? `${place[0]} is in = ${rejected as string}`
        : JSON.stringify(rejected);
    if (rejected === undefined) {
      JSON.stringify(accepted, (name, value: unknown) => {
        if (name === 'id') {
          this.kept.add(value as string);
        }
        return value;
      });
    }
  }

  /** An edit that a branch has, though it was dropped or belongs elsewhere. */
  findStranger(branch: string, facts: ReadonlySet<string>): RecordedEdit | undefined {
    const text = [...facts].join('\n');
    return this.edits.find(
      (edit) => (edit.branch !== branch || this.isUndone(edit)) && text.includes(edit.token),
    );
  }

  /** Names a piece whose style class is called otherwise by now. One that was dropped is nowhere. */
  findBarePiece(configuration: ProjectConfiguration): string | undefined {
    const isDropped = (name: string) =>
      this.edits.some(
        (edit) =>
          edit.isDropped && [...edit.added, ...edit.copied].includes(`class ${name} = there`),
      );
    const bare = allPieces(configuration).find(({ object: { style } }) => {
      const name = style as string | undefined;
      return name && !Object.hasOwn(configuration.css, name) && !isDropped(name);
    });
    return (
      bare && `${bare.object.id} has the style ${bare.object.style as string}, which is no class`
    );
  }

  /** Names what is wrong with a branch, if anything. */
  findFault(branch: string, configuration: ProjectConfiguration): string | undefined {
    const facts = readFacts(configuration);
    const here = this.edits.filter((edit) => edit.branch === branch);
    const made = here.filter((edit) => !edit.isDropped);
    const stranger = this.findStranger(branch, facts);
    if (stranger) {
      const reason = stranger.branch === branch ? 'was dropped' : `belongs to ${stranger.branch}`;
      return `${stranger.token} of ${stranger.designer} is on ${branch}, but ${reason}`;
    }
    for (const edit of made) {
      const lost = edit.added.find(
        (fact) =>
          !facts.has(fact) &&
          !isFreed(fact, edit) &&
          !(this.takesEverything && isElsewhere(fact, configuration)) &&
          !this.isReplaced(fact, edit, here),
      );
      if (lost) {
        return `"${lost}" of ${edit.designer} is gone from ${branch}`;
      }
    }
    // A server that refuses nothing may get a page under its old and its new name at the same moment.
    const isTwofold = this.takesEverything && !!findTwin(configuration);
    for (const edit of isTwofold ? [] : made) {
      const back = edit.removed.find(
        (fact) =>
          fact.includes(' is in = ') &&
          facts.has(fact) &&
          !this.isWantedBack(fact, edit, facts, here) &&
          !this.isReplaced(`${placeOf(fact)} = `, edit, here),
      );
      if (back) {
        return `"${back}" is on ${branch} again, though ${edit.designer} has removed it`;
      }
    }
    return undefined;
  }

  /** Whether somebody had a reason to have a piece again that an edit took from its place. */
  private isWantedBack(
    fact: string,
    edit: RecordedEdit,
    facts: ReadonlySet<string>,
    edits: RecordedEdit[],
  ): boolean {
    const [id, holder] = [placeOf(fact).split(' ')[0], valueOf(fact)];
    return (
      this.kept.has(id) ||
      this.kept.has(holder) ||
      // What stood in a deleted element may live on elsewhere.
      edit.removed.some((each) => placeOf(each) === `${holder} is in`) ||
      // A migration of a twofold page may have made two of it.
      (this.takesEverything && edit.added.some((each) => facts.has(each))) ||
      this.isSeenAgain(fact, edit, edits) ||
      edits.some(({ added, isDropped }) => !isDropped && added.includes(fact))
    );
  }

  /**
   * The designer went on working with it: his other tab had not heard of the edit, or somebody's push had
   * brought it back.
   */
  private isSeenAgain(fact: string, edit: RecordedEdit, edits: RecordedEdit[]): boolean {
    const { designer, tab } = edit;
    const id = placeOf(fact).split(' ')[0];
    return edits
      .slice(edits.indexOf(edit) + 1)
      .filter((each) => each.designer === designer && (this.takesEverything || each.tab !== tab))
      .some(({ content }) => content.includes(`"${id}"`));
  }

  /** A class has the last of its names, whichever of those before were dropped. */
  private isNamedAgain(fact: string, edits: RecordedEdit[]): boolean {
    const next = fact.startsWith('class ') && edits.find(({ removed }) => removed.includes(fact));
    return !!next && (!next.isDropped || next.added.some((each) => this.isNamedAgain(each, edits)));
  }

  /** Whether somebody who saw it changed it, or gave it up when he was asked. */
  private isReplaced(fact: string, edit: RecordedEdit, edits: RecordedEdit[]): boolean {
    const place = placeOf(fact);
    const touches = ({ added, removed, tied, content }: RecordedEdit) =>
      [...added, ...removed].some((each) => placeOf(each) === place) ||
      tied.includes(place) ||
      // Also among its neighbours: it is meant to stay there.
      (place.endsWith(' is in') && content.includes(`"moveElementId":"${place.split(' ')[0]}"`));
    const isLater = (other: RecordedEdit, than: RecordedEdit) =>
      edits.indexOf(other) > edits.indexOf(than);
    const made = edits.filter((each) => each !== edit && (!each.isDropped || each.isSent));
    // Without an edit that took the piece elsewhere, it went with what had held it.
    const deletes = (other: RecordedEdit, id: string) =>
      isDeletedBy(other, id) ||
      edits
        .filter((each) => each.isDropped || other.leftBehind?.includes(each))
        .flatMap(({ added, removed, isDropped }) => [...removed, ...(isDropped ? added : [])])
        .filter((each) => placeOf(each) === `${id} is in`)
        .some((each) => isDeletedBy(other, valueOf(each)));
    const isChanged = edits
      .filter(({ removed }) => removed.includes(fact))
      // What followed a dropped edit followed what that had changed.
      .some((next) => made.some((each) => each === next || (touches(each) && isLater(each, next))));
    return (
      isChanged ||
      this.isNamedAgain(fact, edits) ||
      // Whoever deletes an element means it, wherever somebody moved it.
      (place.endsWith(' is in') && made.some((other) => isDeletedBy(other, place.split(' ')[0]))) ||
      this.givenUp.includes(edit.token) ||
      this.givenUp.includes(fact) ||
      this.givenUp.includes(`"${place.split(/[ .]/)[0]}"`) ||
      // What he deleted in the other tab says and holds nothing, and a migration has nothing to do there.
      made.some(
        (other) =>
          (other.designer === edit.designer || edit.content.startsWith('[{"type":"migration"')) &&
          [place.split('.')[0], valueOf(fact)].some((id) => deletes(other, id)),
      ) ||
      // Whoever deletes an element knows what it held in his other tab.
      made.some(
        (other) =>
          deletes(other, place.split('.')[0]) &&
          edits.some(
            (seen) =>
              seen.designer === other.designer &&
              isLater(other, seen) &&
              seen.content.includes(edit.token),
          ),
      ) ||
      // Of his own edits the later one counts, and that of the other tab.
      made.some(
        (other) =>
          touches(other) &&
          (other.designer === edit.designer
            ? other.tab !== edit.tab || isLater(other, edit)
            : this.takesEverything),
      )
    );
  }
}

/**
 * A page that got another name while somebody pushed it is there twice, and the element or its value in one of them.
 * Or it follows an origin, since somebody else pushed that.
 */
function isElsewhere(fact: string, configuration: ProjectConfiguration): boolean {
  const [, id, name] = /^(\S+?)(?:\.(\S+)| is in) = /.exec(fact) ?? [];
  if (name === 'route') {
    return configuration.pages.some(({ object }) => object.route === valueOf(fact));
  }
  const pieces = allPieces(configuration);
  const piece = pieces.find(({ object }) => object.id === id)?.object;
  return (
    (!!piece && (!name || !!piece.inheritData?.fields?.[name])) ||
    (!!name && pieces.some(({ object }) => object[name] === valueOf(fact)))
  );
}

/** What followed a deleted origin keeps what that held, which others may have changed. */
function isFreed(fact: string, { content }: RecordedEdit): boolean {
  return fact.includes(' is in = ') && /^\[\{"type":"delete/.test(content);
}

function isDeletedBy({ added, removed }: RecordedEdit, id: string): boolean {
  const isPlace = (fact: string) => placeOf(fact) === `${id} is in`;
  return removed.some(isPlace) && !added.some(isPlace);
}

function valueOf(fact: string): string {
  return fact.slice(fact.lastIndexOf(' = ') + 3);
}

function placeOf(fact: string): string {
  return fact.slice(0, fact.lastIndexOf(' = '));
}
