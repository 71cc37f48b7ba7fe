/** A failure of one table. */
export class SyncError {
  constructor(
    readonly baseError: unknown,
    readonly tableName: string,
    /** Whether the next synchronisation will meet it, too. */
    readonly isLasting = false,
  ) {}
}
