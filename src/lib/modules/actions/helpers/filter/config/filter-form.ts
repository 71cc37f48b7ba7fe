/*
 * Describes the designer's form for a filter, with the ways to give a key on one side and the ways
 * to give a value on the other. Both the proposed keys and the closing warning depend on the table
 * found from the pieces around the filter.
 */
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import { findFilterKeys, warnOfLocalLink } from '#lib/config-forms/designer/form/filter-keys';
import {
  choice,
  code,
  formOf,
  group,
  line,
  note,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import { findTableOf } from '#lib/config-forms/designer/form/known-names';

/**
 * No field has a `shownWhen`, so all the ways to give a key or a value stay visible, whichever is
 * filled in.
 */
export const filterForm = formOf<Filter>({
  below: [
    line(
      group('Keys', [
        code('key', 'key', { proposals: (_, around) => findFilterKeys(findTableOf(around)) }),
        code('evalKeyWithoutDocument', 'evalKey Without Document'),
        code('evalKey', 'evalKey'),
      ]),
      group('Values', [
        code('value', 'value', { help: '« _notNull » : toute valeur présente' }),
        code('evalValueWithoutDocument', 'evalValue Without Document'),
        code('evalValue', 'evalValue'),
        choice('valueAsLike', 'Utiliser dans un Like (ne pas oublier les %)', YES_OR_NO),
      ]),
    ),
    note(({ key }, around) => warnOfLocalLink(findTableOf(around), key), { isWarning: true }),
  ],
});
