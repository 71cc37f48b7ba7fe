import { TableModule } from '#lib/elements/table/table.module';

/** The element kinds that only a browser has. */
export const ELEMENTS_OF_THIS_BUILD = [TableModule];
