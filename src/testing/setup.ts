import { fetchExpressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { fetchSqlStatements } from '#lib/storage/database/sql-statements';
// Brings the names of all services, also into a run of a few files.
import type {} from '#variant/base/services/services';

// A busy machine may take its time. Only what never comes is a failure.
vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
const { waitFor } = vi;
vi.waitFor = (callback, options = { timeout: 10_000 }) => waitFor(callback, options);

// What comes on demand is there in every test, as it is in a running application.
beforeAll(() => Promise.all([fetchExpressionLibraries(), fetchSqlStatements()]));
