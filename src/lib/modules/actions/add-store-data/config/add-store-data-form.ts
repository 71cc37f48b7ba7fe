/*
 * Describes the form in which a designer fills in an `AddStoreData` action: a note, three lines of
 * two fields each, and the list of filters. The first argument of each field helper is the name of
 * a property of the action, so the two have to change together.
 */
import type { AddStoreData } from '#lib/actions/add-store-data/add-store-data.action';
import {
  choice,
  code,
  formOf,
  line,
  note,
  pieces,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

export const addStoreDataForm = formOf<AddStoreData>({
  heading: 'AddStoreData',
  below: [
    note(
      'Save data in store. If table and field are defined, try do get Document from table using filters, otherwise use evalValue',
    ),
    line(code('key', 'key in storage'), choice('saveInStorage', 'saveInStorage', YES_OR_NO)),
    line(code('evalValue', 'evalValue'), choice('crypted', 'crypted', YES_OR_NO)),
    line(code('table', 'table (if data from table)'), code('field', 'field (if data from table)')),
    pieces('filters', {
      title: 'filters (if data from table)',
      kinds: ['Filter'],
      addText: 'Ajouter un filtre',
      hasParentBox: true,
    }),
  ],
});
