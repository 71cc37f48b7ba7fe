import { collectPieces, isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { deriveId } from './derive-id';

/**
 * The configuration with an id for the list of global actions, and for each of them. Older ones lack it, and
 * would get another one whenever the settings are decoded.
 */
export function nameGlobalActions(configuration: ProjectConfiguration): ProjectConfiguration {
  const { globalConfig } = configuration;
  const { actionList: stored } = globalConfig.object;
  const actionList = isStoredPiece(stored)
    ? structuredClone(stored)
    : { class: 'ActionList', object: {} };
  const pieces = collectPieces(actionList);
  if (pieces.every(({ object }) => object.id)) {
    return configuration;
  }
  pieces.forEach(({ class: name, object }, index) => {
    object.id ??= deriveId(name, 'globalConfig', index);
  });
  return {
    ...configuration,
    globalConfig: { ...globalConfig, object: { ...globalConfig.object, actionList } },
  };
}
