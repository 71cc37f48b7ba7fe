import { ActionListModule } from '#lib/elements/action-list/action-list.module';
import { ButtonModule } from '#lib/elements/button/button.module';
import { LabelModule } from '#lib/elements/label/label.module';

/** The modules of the element kinds. The designer offers the kinds in this order. */
export const BLOCKS_AND_QUESTIONS = [LabelModule, ButtonModule];

/** The modules of the pieces that elements carry. */
export const CONFIG_HELPERS = [ActionListModule];
