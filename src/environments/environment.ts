import { mobileProd } from './environments';

/** The environment of this build; `environment.json` beside the page completes it at start. */
export const environment = { ...mobileProd };
