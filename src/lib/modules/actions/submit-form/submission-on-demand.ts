import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';

/** What writes documents. It travels with the forms: the network may be gone when the user saves one. */
export const SUBMISSION = new ClassOnDemand(() =>
  import('#lib/elements/on-demand/form-elements').then((kinds) => kinds.DocumentSubmission),
);
