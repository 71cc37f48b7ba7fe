import type { Injector } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import type { FormData, PageData } from '#lib/config-forms/definitions/context';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { DocumentRecord } from '#lib/documents/document-types';

/** Where an element stands: the data that it reads, and the form that it belongs to. */
export interface Place {
  readonly pageData: PageData;
  /** Whether the designer shows the element as part of a template, whatever its condition. */
  readonly configTemplate?: boolean;

  // Only inside a form:
  readonly form?: FormGroup;
  /** The form group of the element's own level, such as that of one item of a collection. */
  readonly levelForm?: FormGroup;
  readonly formData?: FormData;
  readonly baseDocument?: DocumentRecord;
  /** Shows the questions. It comes with the first form, and all that questions need with it. */
  readonly questions?: QuestionHosting;
  /** Lets views wait until they are near. It comes with the first form, too; elsewhere all are built at once. */
  readonly viewQueue?: ViewQueue;
}

/** Builds what is seen first, and the rest while the page rests. */
export interface ViewQueue {
  /** Whether the view may be built now. Otherwise `build` is called in its turn, and may ask again. */
  enter(host: HTMLElement, kind: object, build: () => void): boolean;
  leave(host: HTMLElement): void;
}

/** A question where it stands, as the element host knows it. */
export interface PlacedQuestion {
  readonly elementDefinition: ElementDefinitionAbstract;
  readonly place: Place;
  /** What the question's condition gave last. */
  readonly display: unknown;
  readonly questionForm: AbstractControl | null;
  /** Whether its view may be built now. Otherwise the question is updated when it may. */
  isDue(): boolean;
}

export interface ShownQuestion {
  /** Its condition gave something, maybe the same as before. */
  followDisplay(): void;
  /** Something about its place has changed. */
  update(): void;
  /** Lets the screen follow. */
  check(): void;
  destroy(): void;
}

export interface QuestionHosting {
  show(question: PlacedQuestion, parent: HTMLElement, injector: Injector): ShownQuestion;
  /** Leaves the control of a question that isn't shown out of its form. */
  switchOff(question: PlacedQuestion): void;
}

/** In the place of a question that has no control, in a browser. */
export const NOT_IN_FORM = ' Question not in form ';
