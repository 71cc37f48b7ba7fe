import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Choice } from './form-definition';

/** The pictures of the project, by the names that the designer gave them. */
export function getAssetChoices(): readonly Choice[] {
  const assets = StaticConfig.getWholeConfig().assets ?? [];
  return [
    ['Sélectionner une image', null],
    ...assets.map(({ name, assetName }): Choice => [name, assetName]),
  ];
}
