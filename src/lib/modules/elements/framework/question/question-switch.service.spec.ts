/*
 * Checks which controls are on after their questions are shown, hidden or removed, and what the
 * form then holds. The service leaves the update of the groups to a microtask, so the tests await
 * a resolved promise before they look at the form.
 */
import { TestBed } from '@angular/core/testing';
import { FormArray, FormControl, FormGroup, Validators } from '@angular/forms';
import { QuestionSwitchService } from './question-switch.service';

const row = (control: FormControl) => new FormGroup({ control, hidden: new FormControl('') });
/**
 * The service keeps hosts in a set by identity, so show, hide and remove need the same object.
 */
const host = (questionForm: FormControl | FormArray) => ({ questionForm });

describe('the controls of questions', () => {
  let service: QuestionSwitchService;
  beforeEach(() => (service = TestBed.inject(QuestionSwitchService)));

  it('tell their form of many changes at once', async () => {
    const controls = [1, 2, 3].map((value) => new FormControl({ value, disabled: true }));
    const form = new FormGroup({ a: controls[0], b: controls[1], c: controls[2] });
    const values: unknown[] = [];
    form.valueChanges.subscribe((value) => values.push(value));
    const hosts = controls.map(host);
    hosts.forEach((each) => service.show(each));
    service.hide(hosts[1]);
    expect(controls.map(({ enabled }) => enabled)).toEqual([true, false, true]);
    await Promise.resolve();
    // Three shows and one hide end in a single event. It lacks b, since a control that is off adds
    // nothing to the value.
    expect(values).toEqual([{ a: 1, c: 3 }]);
  });

  it('keep their value and ask for nothing while their container is hidden', async () => {
    const control = new FormControl({ value: '', disabled: true }, Validators.required);
    const form = new FormGroup({ control });
    const question = host(control);
    for (const isShown of [true, false, true]) {
      if (isShown) {
        service.show(question);
      } else {
        service.remove(question);
      }
      await Promise.resolve();
      // After remove, the control stays on without its validator, so the empty value is still
      // there but valid. The next show puts Validators.required back.
      expect(form).toMatchObject({ value: { control: '' }, valid: !isShown });
    }
  });

  it('of hidden questions stay off in new rows and in rows that come back', async () => {
    const shown = new FormControl('a');
    const rows = new FormArray([row(shown)]);
    const collection = host(rows);
    const question = host(shown);
    for (const isShown of [true, false, true]) {
      if (isShown) {
        [collection, question].forEach((each) => service.show(each));
      } else {
        service.hide(collection);
        service.remove(question);
      }
      await Promise.resolve();
      expect(rows.enabled).toBe(isShown);
    }
    expect(rows.value).toEqual([{ control: 'a' }]);
  });
  it('of a list that is hidden for a moment only are on again', async () => {
    const rows = new FormArray([row(new FormControl('a'))]);
    const collection = host(rows);
    const question = host(rows.controls[0].controls.control);
    [collection, question].forEach((each) => service.show(each));
    await Promise.resolve();
    service.hide(collection);
    // This doesn't enable an array that has rows. The microtask finds the cell's question still
    // among the shown hosts and turns the cell on, which brings back its row and the list.
    service.show(collection);
    await Promise.resolve();
    expect(rows.value).toEqual([{ control: 'a' }]);
  });
});
