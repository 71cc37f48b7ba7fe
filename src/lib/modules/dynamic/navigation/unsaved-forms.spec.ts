/*
 * Checks which forms ask their question as parts of a small screen with a page, a drawer and an
 * overlay are left. The helpers share one UnsavedForms, rebuilt before each test: type() adds a
 * form to it, leave() and leaveTo() depart, and the ask() of a form notes its id in asked and
 * answers with isGivenUp. All of it runs synchronously unless a form is still being written, so
 * results can be read straight after the call.
 */
import { EMPTY, Subject, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Context } from '#lib/config-forms/definitions/context';
import { UnsavedForms } from './unsaved-forms';

/**
 * dispatchEvent returns false once a listener has cancelled the event, which is possible only
 * because the event is cancelable.
 */
const isClosingAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
const find = (selector: string) => document.querySelector(selector) as Element;

let forms: UnsavedForms;
let asked: string[];
let isGivenUp: boolean;
beforeEach(() => {
  forms = new UnsavedForms();
  asked = [];
  isGivenUp = true;
  document.body.innerHTML = `
    <app-dynamic-page>
      <dialog id="drawer"><form id="menu"></form></dialog><form id="visit"></form>
    </app-dynamic-page>
    <app-overlay><dialog id="modal"><form id="contact"></form></dialog></app-overlay>`;
});
afterEach(() => {
  // Comes before the body is emptied: forms are found through the part that contains them, so
  // detached ones would stay in the set.
  forms.forget([document.body]);
  document.body.replaceChildren();
});

/** Has the user type into the form, which may be writing. */
function type(id: string, writing: Observable<unknown> = EMPTY) {
  const form = {
    element: find(`#${id}`),
    settle: () => writing,
    ask: () => {
      asked.push(id);
      return of(isGivenUp);
    },
  };
  // The set goes by identity, so withdraw() needs this very object back.
  forms.add(form);
  return form;
}

const leave = (...parts: string[]) => {
  let isLeft = false;
  forms
    .leave(() => of((isLeft = true)), parts.length > 0 ? parts.map(find) : undefined)
    .subscribe();
  return isLeft;
};

const pages: string[] = [];
const leaveTo = (page: string) => forms.leave(() => of(pages.push(page))).subscribe();

it('has the browser ask before it closes only while something is unsaved', () => {
  expect(isClosingAsked()).toBe(false);
  const [visit, contact] = ['visit', 'contact'].map((id) => type(id));
  forms.withdraw(visit);
  expect(isClosingAsked()).toBe(true);
  forms.withdraw(contact);
  expect(isClosingAsked()).toBe(false);

  type('visit');
  leave();
  expect(isClosingAsked()).toBe(false);
});

it.each([
  { typed: ['visit', 'contact'], parts: [], about: ['visit'] },
  { typed: ['contact'], parts: [], about: [] },
  { typed: ['menu'], parts: [], about: ['menu'] },
  { typed: ['visit', 'contact'], parts: ['#modal'], about: ['contact'] },
  { typed: ['visit', 'menu'], parts: ['#drawer'], about: ['menu'] },
  { typed: ['visit'], parts: ['#modal', '#drawer'], about: [] },
])('after $typed, leaving $parts asks about $about', ({ typed, parts, about }) => {
  typed.forEach((id) => type(id));
  isGivenUp = false;
  expect(leave(...parts)).toBe(about.length === 0);
  expect(asked).toEqual(about);
  isGivenUp = true;
  expect(leave(...parts)).toBe(true);
  // What does not go keeps its question.
  asked = [];
  forms.leave(() => EMPTY, [document.body]).subscribe();
  // Only the first form found is asked, hence one id at most: with visit and contact typed and the
  // page left, contact is what remains.
  expect(asked).toEqual(typed.filter((id) => !about.includes(id)).slice(0, 1));
});

it('asks a run only for what it has not taken care of', () => {
  const run: Context = {};
  type('visit');
  forms.add({ ...type('contact'), isTakenBy: (other: Context) => other === run });
  // Another object is another run, even if it looks equal, so contact stays and is asked about
  // below.
  forms.letGo({});
  leave('#modal');
  expect(asked).toEqual(['contact']);
  type('visit');
  const contact = type('contact');
  // The plain form has no isTakenBy, and letGo() would pass it over; the copy takes its place.
  forms.withdraw(contact);
  forms.add({ ...contact, isTakenBy: (other: Context) => other === run });
  asked = [];
  forms.letGo(run);
  forms.leave(() => EMPTY, [document.body]).subscribe();
  expect(asked).toEqual(['visit']);
});

it.each([
  { then: 'leaves', meanwhile: () => undefined, left: ['back'] },
  { then: 'gives way to who leaves later', meanwhile: () => leaveTo('list'), left: ['list'] },
  { then: 'has nothing left to leave', meanwhile: () => find('#visit').remove(), left: [] },
])('waits until a form is written, and then $then', ({ meanwhile, left }) => {
  const writing = new Subject();
  const form = type('visit', writing);
  pages.length = 0;
  leaveTo('back');
  expect([pages, asked]).toEqual([[], []]);
  meanwhile();
  // Withdrawn before the writing ends, because the completion looks for forms at once and would
  // ask about this one.
  forms.withdraw(form);
  writing.complete();
  expect([pages, asked]).toEqual([left, []]);
});
