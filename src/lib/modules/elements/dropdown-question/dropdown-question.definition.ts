import { map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import type { SetValueHook } from '#lib/config-forms/definitions/question-definition-abstract';
import { ValidationValue } from '#lib/config-forms/definitions/validation-value';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
  TranslationValue,
} from '#lib/shared/decorators/decorators';
import { getLocalLink } from '#lib/storage/database/table-columns';
import { readChoice } from './choice';
import type { DDDatabaseConfig } from './dd-database-config.definition';
import type { DDStaticOption } from './dd-static-option.definition';

/** Offers a choice of one value, or of several, from fixed items, the rows of a table, or both. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class DropdownQuestionDefinition extends QuestionDefinitionAbstract {
  @ConfigPieceProperty('multi', [])
  options!: DDStaticOption[];

  @ConfigPieceProperty('single')
  databaseOptions!: DDDatabaseConfig | null;

  @StyleValue()
  @InheritableProperty(null)
  dropdownStyle!: string | null;

  @StyleValue()
  @InheritableProperty(null)
  dropdownStyleError!: string | null;

  /** A translation key, or the text itself. */
  @InheritableProperty('search')
  filterHint!: string;

  /** Whether the user can type a text that narrows the list. */
  @InheritableProperty(false)
  filtered!: boolean;

  /** A shorter text leaves the list as it is. */
  @InheritableProperty(1)
  minCharFilter!: number;

  /** The most rows to read. */
  @InheritableProperty(100)
  displayLimit!: number;

  /** The key of the drop-down whose choice narrows this one's table. */
  @InheritableProperty(null)
  parent!: string | null;

  /** The column of this one's table that refers to the parent's choice. */
  @InheritableProperty(null)
  parentRefField!: string | null;

  /** Whether that column is a relation to the parent's table. */
  @InheritableProperty(false)
  cascadeUseRelation!: boolean;

  /** The id of a form: once it has stored a document, the list is read again. */
  @InheritableProperty(null)
  reloadFormId!: string | null;

  /** Whether that document is then chosen. */
  @InheritableProperty(null)
  reloadFormIdSetDocId!: boolean | null;

  /** Whether other drop-downs hear of the choice. */
  @InheritableProperty(null)
  transferValueDynamically!: boolean | null;

  /** Stands before the keys by which drop-downs know each other, unless it is 0. */
  @InheritableProperty(null)
  collectionIndex!: number | null;

  @ValidationValue('forbiddenValue')
  @InheritableProperty(null)
  forbiddenValue!: string | null;

  @InheritableProperty(false)
  displayUnselectButton!: boolean;

  @InheritableProperty('x')
  unselectButtonValue!: string;

  @StyleValue()
  @InheritableProperty(null)
  unselectButtonStyle!: string | null;

  /** Whether several values can be chosen. The form then holds their list as JSON text. */
  @InheritableProperty(false)
  multiple!: boolean;

  // The dialog in which a phone offers several values.

  @TranslationValue()
  @InheritableProperty('select')
  multipleSelectButtonText!: string;

  @StyleValue()
  @InheritableProperty(null)
  multipleSelectButtonStyle!: string | null;

  @TranslationValue()
  @InheritableProperty('select')
  multipleTitleText!: string;

  @InheritableProperty(25)
  multipleAndroidTitleSize!: number;

  @InheritableProperty('#252323')
  multipleAndroidCancelButtonTextColor!: string;

  @InheritableProperty('#70798C')
  multipleAndroidConfirmButtonTextColor!: string;

  @InheritableProperty('#252323')
  multipleIosCancelButtonBgColor!: string;

  @InheritableProperty('#70798C')
  multipleIosConfirmButtonBgColor!: string;

  @InheritableProperty('#ffffff')
  multipleIosCancelButtonTextColor!: string;

  @InheritableProperty('#ffffff')
  multipleIosConfirmButtonTextColor!: string;

  override setValue: SetValueHook = (document, key) => {
    const valueFieldType = this.databaseOptions?.valueFieldType;
    switch (valueFieldType) {
      case undefined:
      case 'APIKey':
      case 'Custom':
        return of(null);
      case 'LocalKey':
        return this.getSelectedValueForLocalKey(document, key);
      default:
        throw new Error(
          `valueFieldType should be APIKey, Custom or LocalKey, not ${valueFieldType as string}`,
        );
    }
  };

  /** A document from the back end names a related row by its key, the items by their local ids. */
  getSelectedValueForLocalKey(document: DocumentRecord, key: string): Observable<null> {
    const table = this.databaseOptions?.database ?? '';
    const uniqKey = StaticConfig.getUniqKey(table);
    const value = document[key.slice(0, -getLocalLink('').length)];
    // Rows that were never sent all have one key, which also says that there is no row.
    if (readChoice(this, value).length === 0) {
      return of(null);
    }
    return this.getService('accessStoreService')
      .getDocuments(table, [{ key: uniqKey, value }], [], {}, false, 1)
      .pipe(
        map(([row]) => {
          if (row) {
            document[key] = row.xxx_id;
          } else {
            console.warn(`no document found for table ${table} with ${uniqKey}=${String(value)}`);
          }
          return null;
        }),
      );
  }

  override isAnswer(value: unknown): boolean {
    return readChoice(this, value).length > 0;
  }

  override get className(): string {
    return 'DropdownQuestionDefinition';
  }
}
