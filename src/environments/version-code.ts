/** The version code of the phone's application. Raise it with each release: the configuration server knows it by that. */
export const versionCode = 100;
