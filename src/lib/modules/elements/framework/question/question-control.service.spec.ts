/*
 * Checks how elements become a form: which questions get a control, under which key, whether it
 * starts off, and how many rows a collection receives. getBaseForm has to come first, because
 * completeCollections looks up by key the arrays that it made.
 */
import { TestBed } from '@angular/core/testing';
import type { FormArray } from '@angular/forms';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { Collection } from '#lib/elements/collection-question/collection.definition';
import { GridContainer } from '#lib/elements/grid-container/grid-container.definition';
import { GroupContainer } from '#lib/elements/group-container/group-container.definition';
import { LabelDefinition } from '#lib/elements/label/label.definition';
import { OverlayContainer } from '#lib/elements/overlay-container/overlay-container.definition';
import { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';
import { QuestionControlService } from './question-control.service';
import { createPiece } from './testing/create-piece';

/**
 * Unless an id is given, it follows from the key: 'day' gets 'day-id'.
 */
const text = (key: string | null, id = `${key}-id`) => createPiece(TextboxQuestion, { key, id });
/**
 * The second cell has no key and goes by its id, so each row holds the controls t and unnamed.
 */
const collection = () =>
  createPiece(Collection, { key: 'rows', elements: [text('t'), text(null, 'unnamed')] });

describe('the controls of a form', () => {
  let service: QuestionControlService;

  beforeEach(() => {
    service = TestBed.inject(QuestionControlService);
    TestBed.inject(ConfigParametersService).setSimulator();
  });

  it('are those of the questions in grids and groups, but in no other container', () => {
    const grid = createPiece(GridContainer, { elements: [text('day')] });
    const unnamed = text('', 'unnamed');
    const form = service.getBaseForm([
      createPiece(LabelDefinition),
      text('name'),
      createPiece(GroupContainer, { elements: [grid, collection()] }),
      createPiece(OverlayContainer, { elements: [text('hidden')] }),
      unnamed,
    ]);
    // The raw value includes controls that are off; form.value would leave out name, day and
    // unnamed. The question in the overlay gets no control at all.
    expect(form.getRawValue()).toEqual({ name: '', day: '', rows: [], unnamed: '' });
    expect(form.controls['name'].disabled).toBe(true);
    expect(form.controls['rows'].enabled).toBe(true);
    expect(unnamed.key).toBe('unnamed');
  });

  it.each([
    { document: { rows: [{}, {}, {}] }, isConfig: false, rows: 3 },
    { document: { rows: [{}, {}] }, isConfig: true, rows: 2 },
    { document: { rows: null }, isConfig: false, rows: 0 },
    { document: null, isConfig: false, rows: 0 },
    { document: {}, isConfig: true, rows: 1 },
  ])('have $rows rows for $document (designer: $isConfig)', ({ document, isConfig, rows }) => {
    // The designer gets a row of its own only when the array is still empty after the stored rows:
    // two stored rows stay two, while a document without rows gives one.
    TestBed.inject(ConfigParametersService).stateChange(isConfig);
    const elements = [createPiece(GroupContainer, { elements: [collection()] })];
    const form = service.getBaseForm(elements);
    service.completeCollections(elements, form, document);
    expect(form.value.rows).toEqual(Array(rows).fill({ t: '', unnamed: '' }));
    expect((form.controls['rows'] as FormArray).length).toBe(rows);
  });
});
