import { inject, Injectable } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { openDB } from 'idb';
import type { DBSchema, IDBPDatabase } from 'idb';
import { fromEvent, map, tap } from 'rxjs';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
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
    const place: Branch = commit.settled ? [projectCode, branch, 'settled'] : [projectCode, branch];
    void transaction.store.add({ branch: place, commit: stored });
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

  /** With those that were dropped or pushed while older ones, or changes of the same, are still waiting. */
  async getKnownCommits(projectCode: string, branch: string): Promise<PendingCommit[]> {
    const database = await this.open();
    const index = database.transaction('commits').store.index('branch');
    const places: Branch[] = [
      [projectCode, branch],
      [projectCode, branch, 'settled'],
    ];
    const found = await Promise.all(
      places.map(async (place) => {
        const [keys, stored] = await Promise.all([index.getAllKeys(place), index.getAll(place)]);
        return stored.map(({ commit }, position) => ({ key: keys[position], commit }));
      }),
    );
    return found
      .flat()
      .sort((one, other) => one.key - other.key)
      .map(({ commit }) => commit);
  }

  /** Commits that were dropped or pushed don't wait any more. Ends with them as they were. */
  async settleCommits(
    projectCode: string,
    branch: string,
    ids: readonly string[],
    settled: PendingCommit['settled'],
  ): Promise<PendingCommit[]> {
    const database = await this.open();
    const { store, done } = database.transaction('commits', 'readwrite', { durability: 'strict' });
    const commits: PendingCommit[] = [];
    const waitingParts = new Set<string>();
    const forgettable: { key: number; parts: string[] }[] = [];
    for await (const cursor of store) {
      const { branch: place, commit } = cursor.value;
      if (place[0] !== projectCode || place[1] !== branch) {
        continue;
      }
      const parts = touchedBy(commit);
      if (ids.includes(commit.id)) {
        commits.push(commit);
        await cursor.update({
          branch: [projectCode, branch, 'settled'],
          commit: { ...commit, settled },
        });
      } else if (!commit.settled) {
        parts.forEach((part) => waitingParts.add(part));
        continue;
      }
      forgettable.push({ key: cursor.primaryKey, parts });
    }
    await Promise.all(
      forgettable
        .filter(({ parts }) => !parts.some((part) => waitingParts.has(part)))
        .map(({ key }) => store.delete(key)),
    );
    await done;
    const pushed = settled === 'pushed' ? commits : [];
    const change: CommitsChange = { place: [projectCode, branch], pushed };
    this.noteArrival(change);
    this.tellOtherTabs(change);
    return commits;
  }

  async countCommits(projectCode: string, branch: string): Promise<number> {
    const database = await this.open();
    return database.countFromIndex('commits', 'branch', [projectCode, branch]);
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

/** The parts that a commit changes. A page has other names before and after, but one id. */
function touchedBy({ impactedConfig, before }: PendingCommit): string[] {
  const pages = [...(impactedConfig.pages ?? []), ...(before?.pages ?? [])];
  return [...partsOf(impactedConfig), ...pages.map(({ object }) => object.id ?? object.route)];
}
