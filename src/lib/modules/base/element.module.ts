/*
 * Collects the element modules and, once created, copies the lists of kinds from the injector into
 * static fields of the decoder, which code without injection can read.
 */
import { NgModule, inject } from '@angular/core';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import {
  ALL_ACTIONS,
  ALL_CONFIG_HELPER,
  ALL_ELEMENTS,
  ALL_PAGES,
} from '#lib/config-management/model/registries/registries';
import { ELEMENTS_OF_THIS_BUILD } from '#variant/base/elements-of-this-build';
import { BLOCKS_AND_QUESTIONS, CONFIG_HELPERS } from './element-modules';

/** Brings in the kinds of elements, and tells the decoder all kinds of pieces there are. */
@NgModule({
  imports: [BLOCKS_AND_QUESTIONS, CONFIG_HELPERS, ELEMENTS_OF_THIS_BUILD],
})
export class ElementModule {
  constructor() {
    // Without a provider this table stays empty, whereas missing elements or helpers make the
    // injection throw.
    StaticDecoder.pagesDeclarations = inject(ALL_PAGES, { optional: true }) ?? [];
    StaticDecoder.elementDeclarations = inject(ALL_ELEMENTS);
    StaticDecoder.actionDeclarations = inject(ALL_ACTIONS, { optional: true }) ?? [];
    StaticDecoder.configHelperDeclarations = inject(ALL_CONFIG_HELPER);
  }
}
