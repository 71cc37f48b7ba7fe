/*
 * Changes a type away and back through the rendered drop-down and checks what the part then counts
 * as changed. It covers the way from the select's change event through the field's write to the
 * adjustment by changeType.
 */
import { TestBed } from '@angular/core/testing';
import { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { choice } from '#lib/config-forms/designer/form/form-definition';
import { changeType } from '#lib/config-forms/designer/workspace/flows/flow-items';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import type { FlowWriteVariable } from '#lib/documents/config-document';
import { FieldComponent } from './field.component';

it('what a choice takes away counts as changed until it is there again', () => {
  TestBed.configureTestingModule({ providers: [provideChecks()] });
  const variable = { key: 'visit', type: 'contextElement', value: 'selectedDocument' };
  const part = new EditedPart(variable);
  const screen = TestBed.createComponent(FieldComponent);
  const types = ['contextElement', 'currentRoute'].map((type) => [type, type] as const);
  screen.componentRef.setInput('part', part);
  screen.componentRef.setInput(
    'field',
    choice<FlowWriteVariable>('type', 'Type', types, { isOwn: true, afterChange: changeType }),
  );
  screen.detectChanges();
  const select = (screen.nativeElement as HTMLElement).querySelector('select');
  const choose = (type: string) => {
    // The options have no value attribute, so their label serves as the value. Here labels and
    // types are the same.
    Object.assign(select as object, { value: type });
    select?.dispatchEvent(new Event('change'));
  };

  choose('currentRoute');
  choose('contextElement');
  // The type is back to its first value and no longer counts, but the value that the change
  // removed is still gone, which makes one change.
  expect([part.read('value'), part.changeCount]).toEqual([undefined, 1]);
  part.write('value', 'selectedDocument');
  expect(part.changeCount).toBe(0);
  // The edits stayed in the part, and the object given to it reads as before.
  expect(JSON.stringify(variable)).toBe(
    '{"key":"visit","type":"contextElement","value":"selectedDocument"}',
  );
});
