/*
 * Lists the properties of a test step that can be edited, in two groups, each with its label, its
 * possible values and the condition under which it applies. The conditions look only at the step's
 * current values, so a change of type changes which fields are shown. Hiding a field does not
 * clear its property.
 */
import type { TestStep } from '#lib/documents/config-document';

/** A property of a step, and when a designer edits it. */
export interface StepField {
  /**
   * Tied to the keys of `TestStep`, so renaming a property there breaks the build here instead of
   * leaving a dead field.
   */
  property: keyof TestStep;
  label: string;
  /** What is read, and what is stored. */
  options?: readonly (readonly [label: string, value: string])[];
  isSecret?: true;
  /**
   * Must not change the step; it only reads it.
   */
  isShown: (step: TestStep) => boolean;
}

const isCheck = ({ type }: TestStep) => type === 'check';
const isAction = ({ type }: TestStep) => type === 'action';
const isSql = ({ type }: TestStep) => type === 'sql';
/**
 * Tests the type as well, because `checkType` stays in the step after its type changes: an action
 * that was once an 'asProperty' check must not show the property fields.
 */
const comparesProperty = (step: TestStep) => isCheck(step) && step.checkType === 'asProperty';
/**
 * Checks and actions both aim at an element; an SQL step does not.
 */
const hasTarget = (step: TestStep) => !isSql(step);

/**
 * For options whose label is the stored value itself: 'tap' becomes ['tap', 'tap'].
 */
const asStored = (...values: string[]) => values.map((value) => [value, value] as const);

export const KIND_FIELDS: readonly StepField[] = [
  {
    property: 'type',
    label: 'Type',
    options: [
      ['Vérification', 'check'],
      ['Action', 'action'],
      ['SQL', 'sql'],
    ],
    isShown: () => true,
  },
  {
    property: 'checkType',
    label: 'checkType',
    options: [
      ['est Affiché', 'isDisplayed'],
      ['a une propriété', 'asProperty'],
    ],
    isShown: isCheck,
  },
  { property: 'property', label: 'property', isShown: comparesProperty },
  { property: 'propertyValue', label: 'property value', isShown: comparesProperty },
  {
    property: 'actionType',
    label: 'actionType',
    options: asStored(
      'tap',
      'writeData',
      'navBack',
      'swipe',
      'scroll',
      'scrollTo',
      'takeScreenshot',
      'disableNetwork',
      'enableNetwork',
      'sleep',
      'restartApp',
    ),
    isShown: isAction,
  },
  { property: 'actionParam', label: 'actionParam', isShown: isAction },
  { property: 'fileName', label: 'fileName', isShown: isSql },
  { property: 'host', label: 'host', isShown: isSql },
  { property: 'database', label: 'database', isShown: isSql },
];

/**
 * The selector fields and the SQL credentials exclude each other, so this group shows one set or
 * the other.
 */
export const TARGET_FIELDS: readonly StepField[] = [
  {
    property: 'targetSelectorType',
    label: 'Type sélecteur',
    options: asStored('Text', 'Id', 'AccessibilityId', 'Xpath', 'ClassName', 'NoElement'),
    isShown: hasTarget,
  },
  { property: 'targetSelector', label: 'Selecteur', isShown: hasTarget },
  {
    property: 'targetSelectorIndex',
    label: 'Index du sélecteur (0 si un seul)',
    isShown: hasTarget,
  },
  { property: 'user', label: 'user', isShown: isSql },
  { property: 'password', label: 'password', isSecret: true, isShown: isSql },
];
