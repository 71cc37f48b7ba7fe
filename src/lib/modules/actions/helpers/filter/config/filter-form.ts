import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import { choice, code, formOf, group, line } from '#lib/config-forms/designer/form/form-definition';
import { findColumnsOf } from '#lib/config-forms/designer/form/known-names';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

export const filterForm = formOf<Filter>({
  below: [
    line(
      group('Keys', [
        code('key', 'key', { proposals: (_, around) => findColumnsOf(around) }),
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
  ],
});
