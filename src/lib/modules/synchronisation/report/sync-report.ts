/*
 * Gives the shape of the record that a synchronisation fills in as it runs, and builds it empty.
 * The whole run and each table hold the same two maps of times, so the same code can start and end
 * a phase of either.
 */
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';

const PHASES = [
  'downloadDocs',
  'getDocs',
  'organize',
  'executeTotal',
  'executeWebPost',
  'executeWebUpdate',
  'executeLocCreate',
  'executeLocUpdate',
  'executeLocDelete',
] as const;

export type Phase = (typeof PHASES)[number];
type Times = Record<Phase, number | null>;

/** "global": what ended the run. */
export type ErrorKind = 'download' | 'getting' | 'downloadMedia' | 'global';

export interface Phases {
  /** In milliseconds since 1970. */
  phaseStarts: Times;
  /**
   * Null until the phase ends, and also when it ends without having been started.
   */
  phaseDuration: Times;
}

export interface TableReport extends Phases {
  tableName: string;
  documents: ReturnType<typeof createCounters>;
  /**
   * Failures of the other kinds stand in the global data alone, as addError skips a list that is
   * not here.
   */
  errors: { download: unknown[]; getting: unknown[] };
}

/** What happened in a synchronisation. Times are in milliseconds. */
export interface SyncReport {
  plan: SyncPlan | null;
  globalData: Phases & {
    startTime: number | null;
    endTime: number | null;
    duration: number | null;
    /** All downloads of media one after the other. */
    docDlDuration: number;
    docDlFirstStart: number | null;
    docDLLastEnd: number | null;
    /** From the start of the first download of media to the end of the last. */
    docDLDurationSummable: number;
    documents: ReturnType<typeof createCounters>;
    errors: Record<ErrorKind, unknown[]>;
  };
  /**
   * A table gets its entry when something is first recorded for it.
   */
  tableData: Record<string, TableReport>;
}

export function createReport(): SyncReport {
  return {
    plan: null,
    globalData: {
      startTime: null,
      endTime: null,
      duration: null,
      docDlDuration: 0,
      docDlFirstStart: null,
      docDLLastEnd: null,
      docDLDurationSummable: 0,
      documents: createCounters(),
      phaseStarts: createTimes(),
      phaseDuration: createTimes(),
      errors: { download: [], getting: [], downloadMedia: [], global: [] },
    },
    tableData: {},
  };
}

export function createTableReport(tableName: string): TableReport {
  return {
    tableName,
    documents: createCounters(),
    phaseStarts: createTimes(),
    phaseDuration: createTimes(),
    errors: { download: [], getting: [] },
  };
}

function createCounters() {
  return { createdLocaly: 0, createdOnWeb: 0, updatedLocaly: 0, updateOnWeb: 0, upToDate: 0 };
}

/**
 * Each phase needs a null of its own: the end of a phase compares its start with null, and a
 * missing key would give NaN as the duration.
 */
function createTimes(): Times {
  return Object.fromEntries(PHASES.map((phase) => [phase, null])) as Times;
}
