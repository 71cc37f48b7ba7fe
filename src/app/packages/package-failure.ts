/** Why a code package can't run. The text is a translation key: the user reads it. */
export class PackageFailure extends Error {
  constructor(
    readonly text: 'code_package_lost' | 'code_package_refused',
    cause: unknown,
  ) {
    super(String((cause as Partial<Error>)?.message ?? cause), { cause });
  }
}
