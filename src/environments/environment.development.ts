import { mobileDev } from './environments';

/** Takes the place of `environment.ts` in development builds. */
export const environment = { ...mobileDev };
