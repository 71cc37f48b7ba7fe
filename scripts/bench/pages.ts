/*
 * Describes the content of benchmark pages as pieces for the player: a form with the given number
 * of questions, or a collection of rows. Texts, order and conditions follow from the index alone,
 * and fillPlainPage repeats the same rules by hand. Change both together, or the comparison is no
 * longer between equal pages.
 */
import { piece } from '../../e2e/player/test-project.ts';
import type { Piece } from '../../e2e/player/test-project.ts';

export type Content = 'text questions' | 'mixed questions' | 'rows';

/** The elements of a page in the player. Those that are built by hand show the same. */
export function createElements(content: Content, count: number): Piece[] {
  if (content === 'rows') {
    return [createCollection(count)];
  }
  // Mixed questions take turns: 0 is a text question, 1 a text box, 2 a drop-down, 3 a date, and
  // question 4 is a text question again.
  const elements = Array.from({ length: count }, (_, index) =>
    createQuestion(content === 'text questions' ? 0 : index % 4, index),
  );
  return [piece('Form', { elements })];
}

/** Every tenth question shows only while the first field does not say "short". */
function createQuestion(kind: number, order: number): Piece {
  // Questions 0, 3, 6 and so on are required; 9, 19, 29 get the condition. For the others the
  // spread of false adds nothing.
  const common = {
    order,
    key: `field${order}`,
    label: `Question ${order}`,
    required: order % 3 === 0,
    ...(order % 10 === 9 && {
      dynamicCondition: 'globalForm.value.field0 !== "short"',
      checkConditionOnlyOnce: false,
    }),
  };
  switch (kind) {
    case 1:
      return piece('TextboxQuestion', common);
    case 2:
      return piece('DropdownQuestion', { ...common, options: CHOICES });
    case 3:
      return piece('DatePickerQuestion', common);
    default:
      return piece('LabelAndTextQuestion', common);
  }
}

const CHOICES = ['One', 'Two', 'Three', 'Four', 'Five'].map((display) =>
  piece('DDStaticOption', { display, value: display }),
);

function createCollection(count: number): Piece {
  const label = (order: number, values: object) => piece('Label', { order, ...values });
  // The source gives the numbers from 0, so the first label reads "Row 0", as in the plain page.
  return piece('CollectionContainer', {
    sourceType: 'pictureCollection',
    evalImageCollectionSource: `Array.from({ length: ${count} }, (_, index) => index)`,
    elements: [
      label(0, { evalText: '"Row " + pageData.entryData.collectionData' }),
      label(1, { text: 'Second label' }),
      label(2, { text: 'Third label' }),
      piece('Button', { order: 3, text: 'Open' }),
    ],
  });
}
