import { TableModule } from '#lib/elements/table/table.module';

/** The element kinds that only a browser has. */
export const OWN_ELEMENT_MODULES = [TableModule];
