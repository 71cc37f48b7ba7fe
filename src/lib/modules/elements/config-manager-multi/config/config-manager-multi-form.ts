/*
 * Describes the form in which a designer sets up the ConfigManagerMulti block. The left side holds
 * what the block offers, the known projects and the styles; the right side holds the names by
 * which automatic tests find the controls. It is plain data, built by helpers that each take a
 * property name of the definition and a caption or options.
 */
import {
  choice,
  code,
  formOf,
  line,
  panel,
  pieces,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import type { ConfigManagerMultiDefinition } from '#lib/elements/config-manager-multi/config-manager-multi.definition';

/**
 * The first argument of each field is a property of ConfigManagerMultiDefinition, spelled as
 * there, knonwProjects included, so a rename has to reach both places.
 */
export const configManagerMultiForm = formOf<ConfigManagerMultiDefinition>({
  heading: 'Config Manager Multi',
  left: [
    panel('Fonctionnement', [
      choice(
        'currentProjectLoadingAvailable',
        'Possibilité de charger le projet en cours',
        YES_OR_NO,
      ),
      choice('autoReloadAvailable', "Possibilité de choisir l'autoreload (mobile)", YES_OR_NO),
      choice(
        'codeLoadingModeAvailable',
        'Possibilité de choisir son mode de fonctionnement (mobile)',
        YES_OR_NO,
      ),
      pieces('knonwProjects', {
        kinds: ['KnownProject'],
        addText: 'Ajouter un projet connu au démarrage',
      }),
    ]),
    panel('Apparence', [
      line(style('style', 'style'), style('validateButtonStyle', 'validateButtonStyle')),
      line(
        style('launchButtonStyle', 'launchButtonStyle'),
        style('listpickerStyle', 'listpickerStyle'),
      ),
    ]),
  ],
  right: [
    panel('Tests automatiques', [
      code('atAppCodeTextField', 'atAppCodeTextField'),
      code('atAppCodeValidationButton', 'atAppCodeValidationButton'),
      code('atAppCodeListPicker', 'atAppCodeListPicker'),
      code('atAppLaunchButton', 'atAppLaunchButton'),
      code('atAppCodeSelectSwitch', 'atAppCodeSelectSwitch'),
    ]),
  ],
});
