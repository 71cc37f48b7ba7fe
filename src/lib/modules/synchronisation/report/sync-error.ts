/** A failure of one table. */
export class SyncError {
  constructor(
    readonly baseError: unknown,
    readonly tableName: string,
  ) {}
}
