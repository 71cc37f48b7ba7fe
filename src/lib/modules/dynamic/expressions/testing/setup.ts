import { fetchExpressionLibraries } from '../expression-libraries';

// Expressions of any test may name RxJS, as those of a loaded project do.
beforeAll(() => fetchExpressionLibraries());
