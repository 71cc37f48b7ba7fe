/** Makes a path of texts that users may have typed. */
export function path(texts: TemplateStringsArray, ...parts: string[]): string {
  return String.raw({ raw: texts }, ...parts.map(encodeURIComponent));
}

/** Where the server tells which version the tag of a project holds. */
export function infoOfTagPath(code: string, tag: string): string {
  return path`/config/${code}/get-config-info-prod/${tag}`;
}

export function versionPath(code: string, commitId: string): string {
  return path`/config/${code}/get-config-by-commit/${commitId}`;
}

/** The name of a branch as the end of a path: its slashes stay. */
export function branchPath(branch: string): string {
  return branch.split('/').map(encodeURIComponent).join('/');
}
