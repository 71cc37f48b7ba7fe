import { fetchExpressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { fetchSqlStatements } from '#lib/storage/database/sql-statements';

// What comes on demand is there in every test, as it is in a running application.
beforeAll(() => Promise.all([fetchExpressionLibraries(), fetchSqlStatements()]));
