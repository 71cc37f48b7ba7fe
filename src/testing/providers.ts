import { provideChecks } from '#lib/shared/zone/checking-zone';

/** What every test has, as every application does. */
export default [provideChecks()];
