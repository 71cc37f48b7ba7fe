import { inject, Injectable } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { openDB } from 'idb';
import type { DBSchema, IDBPDatabase, IDBPIndex } from 'idb';
import { fromEvent, map, tap } from 'rxjs';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import type { StoredPiece } from '#lib/documents/config-document';
import { partsOf } from './commit-parts';
import type { PendingCommit } from './pending-commit';

type Branch =
  [projectCode: string, branch: string] | [projectCode: string, branch: string, settled: 'settled'];

interface Schema extends DBSchema {
  commits: {
    key: number;
    value: { branch: Branch; commit: PendingCommit };
    indexes: { branch: Branch };
  };
}

interface KnownCommit {
  key: number;
  commit: PendingCommit;
}

type SentCommit = Pick<PendingCommit, 'id' | 'sent'>;

/** What another tab did with the commits of a branch. */
export interface CommitsChange {
  place: EditedBranch;
  /** The branch holds these by now. */
  pushed: PendingCommit[];
}

/**
 * The edits that the designer has not pushed yet. They are kept one by one and in a place of their own:
 * there is room for thousands, and two open tabs keep each other's.
 */
@Injectable({ providedIn: 'root' })
export class PendingCommits implements OnDestroy {
  private readonly settings = inject(ConfigLocalStorageService);
  private readonly otherTabs = new BroadcastChannel('pending-commits');
  /** Emits when another tab has added, dropped or pushed commits. */
  readonly changes = fromEvent<MessageEvent<CommitsChange>>(this.otherTabs, 'message').pipe(
    map(({ data }) => data),
    tap((change) => this.noteArrival(change)),
  );
  /** What was pushed since the version on screen was read. Nobody must see it vanish until the next one is. */
  arrived: { place: EditedBranch; commit: PendingCommit }[] = [];
  private database?: Promise<IDBPDatabase<Schema>>;

  ngOnDestroy(): void {
    this.otherTabs.close();
  }

  /** Ends when the commit is on the disk. */
  async addCommit(projectCode: string, branch: string, commit: PendingCommit): Promise<void> {
    // The configuration goes on changing while the database opens.
    const stored = structuredClone(commit);
    const database = await this.open();
    const transaction = database.transaction('commits', 'readwrite', { durability: 'strict' });
    void transaction.store.add({ branch: [projectCode, branch], commit: stored });
    // The page may be closed right after the edit.
    transaction.commit();
    await transaction.done;
    this.tellOtherTabs({ place: [projectCode, branch], pushed: [] });
  }

  /** Oldest first. */
  async getCommits(projectCode: string, branch: string): Promise<PendingCommit[]> {
    const database = await this.open();
    const stored = await database.getAllFromIndex('commits', 'branch', [projectCode, branch]);
    return stored.map(({ commit }) => commit);
  }

  /** With those that were dropped or pushed and are not forgotten yet. */
  async getKnownCommits(projectCode: string, branch: string): Promise<PendingCommit[]> {
    const database = await this.open();
    const { store } = database.transaction('commits');
    const known = await readKnown(store.index('branch'), [projectCode, branch]);
    return known.map(({ commit }) => commit);
  }

  /**
   * Remembers what a push is about to change on the branch: its answer may get lost. Ends with whether all
   * these commits are still waiting, for another tab may have been faster.
   */
  async noteSent(place: EditedBranch, commits: readonly SentCommit[]): Promise<boolean> {
    const found = await this.update(place, idsOf(commits), (commit) =>
      commit.settled
        ? commit
        : {
            ...commit,
            sent: commits.find(({ id }) => id === commit.id)?.sent,
            uncheckedSince: Date.now(),
          },
    );
    return found.filter(({ settled }) => !settled).length === commits.length;
  }

  /**
   * Commits that were dropped or pushed don't wait any more. Ends with them as they were. Some servers keep
   * all that they took.
   */
  async settleCommits(
    projectCode: string,
    branch: string,
    ids: readonly string[],
    settled: NonNullable<PendingCommit['settled']>,
    isKept = false,
  ): Promise<PendingCommit[]> {
    const place = [projectCode, branch] as const;
    const commits = await this.update(place, ids, (commit) => ({
      ...commit,
      // One that was dropped while it was on its way need not be there.
      settled: isKept ? settled : (commit.settled ?? settled),
      sent: isKept ? undefined : commit.sent,
      uncheckedSince: Date.now(),
    }));
    const pushed = settled === 'pushed' ? commits : [];
    const change: CommitsChange = { place, pushed };
    this.noteArrival(change);
    this.tellOtherTabs(change);
    return commits;
  }

  /** The branch keeps these settled commits, or nobody misses them there. */
  async confirmCommits(place: EditedBranch, commits: readonly PendingCommit[]): Promise<void> {
    await this.update(place, idsOf(commits), ({ uncheckedSince: _since, ...commit }) => commit);
  }

  /** Has pushed commits wait again, each where it stood among the others. */
  async restoreCommits(place: EditedBranch, commits: readonly PendingCommit[]): Promise<void> {
    await this.update(place, idsOf(commits), ({ settled: _settled, sent: _sent, ...commit }) => ({
      ...commit,
      // The server would take the same edit for one that it has.
      id: ComponentUtils.generateId(),
    }));
    this.tellOtherTabs({ place, pushed: [] });
  }

  async countCommits(projectCode: string, branch: string): Promise<number> {
    const database = await this.open();
    return database.countFromIndex('commits', 'branch', [projectCode, branch]);
  }

  /** Changes commits in their places, and forgets what nobody needs any more. Ends with them as they were. */
  private async update(
    place: EditedBranch,
    ids: readonly string[],
    change: (commit: PendingCommit) => PendingCommit,
  ): Promise<PendingCommit[]> {
    const database = await this.open();
    const { store, done } = database.transaction('commits', 'readwrite', { durability: 'strict' });
    const known = await readKnown(store.index('branch'), place);
    const found = known.filter(({ commit }) => ids.includes(commit.id));
    const changed = known.map((each) =>
      found.includes(each) ? { ...each, commit: change(each.commit) } : each,
    );
    const needed = findNeeded(changed.map(({ commit }) => commit));
    for (const each of changed) {
      const { key, commit } = each;
      if (!needed.has(commit)) {
        void store.delete(key);
      } else if (!known.includes(each)) {
        const branch: Branch = commit.settled ? [...place, 'settled'] : [...place];
        void store.put({ branch, commit }, key);
      }
    }
    await done;
    return found.map(({ commit }) => commit);
  }

  private noteArrival({ place, pushed }: CommitsChange): void {
    this.arrived = [...this.arrived, ...pushed.map((commit) => ({ place, commit }))];
  }

  private tellOtherTabs(change: CommitsChange): void {
    this.otherTabs.postMessage(change);
  }

  private open(): Promise<IDBPDatabase<Schema>> {
    const forget = () => (this.database = undefined);
    if (!this.database) {
      this.database = this.openAndMoveOlder(forget);
      this.database.catch(forget);
    }
    return this.database;
  }

  /** Older commits lie among the settings, which have little room. */
  private async openAndMoveOlder(terminated: () => void): Promise<IDBPDatabase<Schema>> {
    const database = await openDB<Schema>('pending-commits', 1, {
      upgrade(created) {
        const store = created.createObjectStore('commits', { autoIncrement: true });
        store.createIndex('branch', 'branch');
      },
      terminated,
    });
    const older = this.settings.getAllCommits();
    if (older.length > 0) {
      const { store, done } = database.transaction('commits', 'readwrite');
      for (const { projectCode, branch, commit } of older) {
        const id = ComponentUtils.generateId();
        void store.add({ branch: [projectCode, branch], commit: { ...commit, id, bases: {} } });
      }
      await done;
      this.settings.removeAllCommits();
    }
    return database;
  }
}

/** In the order in which they were made. */
async function readKnown(
  index: Pick<IDBPIndex<Schema, ['commits'], 'commits', 'branch'>, 'getAll' | 'getAllKeys'>,
  place: EditedBranch,
): Promise<KnownCommit[]> {
  const range = IDBKeyRange.bound([...place], [...place, 'settled']);
  const [keys, stored] = await Promise.all([index.getAllKeys(range), index.getAll(range)]);
  return stored
    .map(({ commit }, position) => ({ key: keys[position], commit }))
    .sort((one, other) => one.key - other.key);
}

function idsOf(commits: readonly { id: string }[]): string[] {
  return commits.map(({ id }) => id);
}

/**
 * What still waits or is to be checked, and what that may stand on: pushed changes of the same parts, and
 * dropped ones of any, since an element may follow another one elsewhere.
 */
function findNeeded(commits: readonly PendingCommit[]): ReadonlySet<PendingCommit> {
  const open = commits.filter(({ settled, uncheckedSince }) => !settled || uncheckedSince);
  const openParts = new Set(open.flatMap(touchedBy));
  const isStoodOn = (commit: PendingCommit) =>
    commit.settled === 'dropped'
      ? open.length > 0
      : touchedBy(commit).some((part) => openParts.has(part));
  return new Set([...open, ...commits.filter(isStoodOn)]);
}

/** The parts that a commit changes, and its element, which may go from page to page. */
function touchedBy({ impactedConfig, before, change }: PendingCommit): string[] {
  const { elementRaw } = (change ?? {}) as { elementRaw?: StoredPiece };
  // A page has other names before and after, but one id.
  const pages = [...(impactedConfig.pages ?? []), ...(before?.pages ?? [])];
  return [
    ...partsOf(impactedConfig),
    ...pages.map(({ object }) => object.id ?? object.route),
    ...(elementRaw?.object.id ? [elementRaw.object.id] : []),
  ];
}
