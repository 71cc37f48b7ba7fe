/** The tag of all branches that designers edit: what the cache holds under it may be of another one. */
export const EDITED_TAG = '_CONFIG';
