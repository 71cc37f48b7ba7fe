import { Injectable, inject } from '@angular/core';
import {
  EMPTY,
  catchError,
  concatMap,
  defaultIfEmpty,
  defer,
  finalize,
  map,
  of,
  take,
  tap,
} from 'rxjs';
import type { Observable } from 'rxjs';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import type { BarcodeQuestionDefinition } from '#lib/elements/barcode-question/barcode-question.definition';
import { replaceScannedText } from '#lib/elements/barcode-question/replace-scanned-text';
import { isCollection } from '#lib/elements/framework/question/collection-question';
import { QuestionControlService } from '#lib/elements/framework/question/question-control.service';
import { Clone } from '#lib/shared/utils/clone';
import { inTurn } from '#lib/shared/utils/in-turn';
import { getKnownDocument, rememberDocument, saysTheSame } from '#lib/storage/store/known-document';
import type { KnownDocument } from '#lib/storage/store/known-document';
import { reloadDocument } from '#lib/storage/store/reload-document';
import type { Form } from './form.definition';
import { toAnswer } from './to-answer';

/** Builds the document that a form begins with. Each form has its own manager. */
@Injectable()
export class BaseDocManagerService {
  private readonly evalService = inject(EvalService);
  private readonly questionControlService = inject(QuestionControlService);

  private form!: Form;
  private pageData!: PageData;
  /** What is known of the document that the form edits. */
  private known?: Partial<KnownDocument>;

  /** Emits the document, then completes. */
  getBaseDocument(form: Form, pageData: PageData): Observable<DocumentRecord> {
    this.form = form;
    this.pageData = pageData;
    this.known = undefined;
    return this.initiateBaseDocument(pageData.entryData.formData ?? {}).pipe(
      concatMap((document) => this.updateOtherPagesDefinedFields(document)),
      tap((document) => this.remember(document)),
    );
  }

  initiateBaseDocument(formData: Partial<FormData>): Observable<DocumentRecord> {
    const { baseDocument, formType, inProgressFormValue } = formData;
    // What the user typed before another page opened goes before all that is stored.
    if (inProgressFormValue) {
      return baseDocument
        ? this.mergeBaseDocumentWithInProgress(formData)
        : of(inProgressFormValue);
    }
    if (formType === 'new') {
      return this.manageNew();
    }
    if (!baseDocument) {
      throw new Error(`a form EntryData with type ${formType} has to contain a baseDocument field`);
    }
    return this.takeLaterChanges(baseDocument).pipe(
      concatMap((document) =>
        formType === 'edit' ? this.setDefaultValues(document) : of(document),
      ),
      concatMap((document) => this.manageQuestionCustomAction(document)),
      concatMap((document) => this.fillOtherDocumentsFields(document)),
    );
  }

  manageNew(): Observable<DocumentRecord> {
    return this.setDefaultValues({}).pipe(
      concatMap((document) => this.fillOtherDocumentsFields(document)),
    );
  }

  mergeBaseDocumentWithInProgress({
    baseDocument = {},
    inProgressFormValue = {},
  }: Partial<FormData>): Observable<DocumentRecord> {
    this.known = getKnownDocument(baseDocument);
    if (this.known) {
      return of({ ...baseDocument, ...inProgressFormValue });
    }
    // A document from before a restart only tells what the form showed: what differs from that was typed.
    return this.takeLaterChanges(baseDocument).pipe(
      map((document) => {
        this.known &&= { ...this.known, shown: getShownValues(document, this.known.stored) };
        const typed = Object.entries(inProgressFormValue).filter(
          ([key, value]) => isMissing(document[key]) || !saysTheSame(baseDocument[key], value),
        );
        return { ...document, ...Object.fromEntries(typed) };
      }),
    );
  }

  /** Fills what the document lacks. */
  setDefaultValues(document: DocumentRecord): Observable<DocumentRecord> {
    const emptyQuestions = this.questions.filter(({ key }) => isMissing(document[String(key)]));
    const questionsWithDefault = emptyQuestions.filter(({ defaultValue }) => defaultValue);
    for (const question of emptyQuestions) {
      if (isCollection(question) && !question.defaultValue) {
        document[String(question.key)] = [];
      }
    }
    return inTurn(document, questionsWithDefault, (question) =>
      this.setDefaultValue(document, question),
    );
  }

  setDefaultValue(
    document: DocumentRecord,
    question: QuestionDefinitionAbstract,
  ): Observable<DocumentRecord> {
    const key = String(question.key);
    return this.evaluate(question.defaultValue, { pageData: this.pageData }).pipe(
      tap((value) => {
        if (isMissing(document[key])) {
          document[key] = toAnswer(question, value) || (isCollection(question) ? [] : '');
        }
      }),
      map(() => document),
    );
  }

  /** Lets the questions of the form complete the document. */
  manageQuestionCustomAction(document: DocumentRecord): Observable<DocumentRecord> {
    const questions = this.questionControlService.getQuestionsFromElements(this.form.elements);
    return inTurn(document, questions, ({ key, setValue }) =>
      setValue
        ? setValue(document, String(key)).pipe(
            finalize(() => this.takeAsStored(document, String(key))),
          )
        : EMPTY,
    );
  }

  /** A key with a dot leads into the document, for example to a related one. */
  fillOtherDocumentsFields(document: DocumentRecord): Observable<DocumentRecord> {
    const paths = this.questions.map(({ key }) => String(key)).filter((key) => key.includes('.'));
    return inTurn(document, paths, (path) =>
      this.evaluate(path, { document }).pipe(
        tap((value) => {
          if (value !== undefined) {
            document[path] = value;
          }
        }),
      ),
    );
  }

  /** Takes over the value that another page brought back. */
  updateOtherPagesDefinedFields(document: DocumentRecord): Observable<DocumentRecord> {
    const updatedKey = this.pageData.entryData.formData?.formFieldKeyToUpdate;
    const question = updatedKey && this.questions.find(({ key }) => key === updatedKey);
    return question ? this.setFormValue(document, question) : of(document);
  }

  /** A scan that the user gave up leaves the field as it was. */
  setFormValue(
    document: DocumentRecord,
    question: QuestionDefinitionAbstract,
  ): Observable<DocumentRecord> {
    const text = this.pageData.entryData.barcodeData?.text;
    if (text && question.className === 'BarcodeQuestionDefinition') {
      document[String(question.key)] = replaceScannedText(
        question as BarcodeQuestionDefinition,
        text,
      );
    }
    return of(document);
  }

  /** The form's own questions. Those in its containers get no values of their own here. */
  private get questions(): QuestionDefinitionAbstract[] {
    return this.form.elements.filter((element) => element instanceof QuestionDefinitionAbstract);
  }

  /** A question that completes the document only says in other words what is stored. */
  private takeAsStored(document: DocumentRecord, key: string): void {
    if (this.known) {
      this.known = { stored: { ...this.known.stored, [key]: document[key] } };
    }
  }

  private remember(document: DocumentRecord): void {
    const { stored, shown } = this.known ?? {};
    if (stored) {
      rememberDocument(document, { stored, shown: shown ?? getShownValues(document, stored) });
    }
  }

  /** A form that is opened again on the way back gets the document from before the user saved it. */
  private takeLaterChanges(baseDocument: DocumentRecord): Observable<DocumentRecord> {
    const document = Clone.deepCloneNoFunctions(baseDocument);
    if (!document.xxx_id || !document.xxx_table) {
      return of(document);
    }
    const stored = getKnownDocument(baseDocument)?.stored;
    return defer(() => reloadDocument(document as StoredDocument, stored)).pipe(
      map((reloaded) => {
        this.known = { stored: reloaded?.row };
        return reloaded?.document ?? document;
      }),
      catchError((error: unknown) => {
        console.error('The document could not be read again', error);
        return of(document);
      }),
    );
  }

  /** Emits the first value of the expression, or undefined when it gives none or fails. */
  private evaluate(expression: string | null, bindings: object): Observable<unknown> {
    return (this.evalService.evaluate(expression ?? '', bindings) ?? EMPTY).pipe(
      take(1),
      catchError((error: unknown) => {
        console.error(`ERROR IN EVALUATION of ${expression} error : ${error}`);
        return EMPTY;
      }),
      defaultIfEmpty(undefined),
    );
  }
}

/** Values that the form gives to empty fields count as typed. */
function getShownValues(document: DocumentRecord, stored: DocumentRecord = {}): DocumentRecord {
  return Object.fromEntries(
    Object.entries(document).filter(([key, value]) => !isMissing(stored[key]) || isMissing(value)),
  );
}

/** Zero and false are values. */
function isMissing(value: unknown): boolean {
  return value === undefined || value === null || value === '';
}
