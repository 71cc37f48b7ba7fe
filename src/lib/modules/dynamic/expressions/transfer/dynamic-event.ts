import type { AbstractControl, FormGroup } from '@angular/forms';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import type {
  Context,
  FormData,
  PictureData,
  VideoData,
} from '#lib/config-forms/definitions/context';
import type { DocumentRecord } from '#lib/documents/document-types';

/** The question that a capture is for: by its key, and by its control where that is known. */
export interface CaptureTarget {
  questionKey?: string;
  controlId?: string;
}

/** The data of each kind of event. Expressions may send other kinds. */
interface DynamicEventData {
  /** A form was stored; without a document when it went to the key-value store. */
  SubmitForm: { formId: string; formData: FormData; document: DocumentRecord | null };
  FormUpdate: { formId: string; formData: FormData; form: FormGroup };
  /** Only actions tell of which run they are. */
  ForceFormFieldValue: { formId: string; fieldKey: string; value: unknown; run?: Context };
  UpdateElementsDisplay: undefined;
  /** Without a list id, every list loads its rows again. */
  ReloadList: { listId?: string; filters?: Filter[] };
  SyncUpdate: { show: boolean } | { synchroState: { globalProgress: number }; actionId: string };
  PictureTaken: PictureData & CaptureTarget;
  VideoTaken: VideoData & CaptureTarget;
  DropDownUpdate: {
    /** Whether the value was written into the question, not chosen by the user. */
    initialValueDefinition: boolean;
    id: string;
    parentValue: unknown;
    parentDocument: DocumentRecord | null;
    /** All rows that are chosen, when there can be several. */
    parentDocuments: DocumentRecord[];
    questionForm: AbstractControl;
  };
  ChangeLanguage: { language: string };
  OrientationChange: undefined;
  ScanDone: { scanValue: string };
}

type EventOf<Type extends keyof DynamicEventData> = Type extends unknown
  ? undefined extends DynamicEventData[Type]
    ? { type: Type; data?: undefined }
    : { type: Type; data: DynamicEventData[Type] }
  : never;

/** A notice from an action or an element to whatever listens on the current page. */
export type DynamicEvent = EventOf<keyof DynamicEventData>;
export type FormUpdateEvent = EventOf<'FormUpdate'>;
export type DropDownUpdateEvent = EventOf<'DropDownUpdate'>;
