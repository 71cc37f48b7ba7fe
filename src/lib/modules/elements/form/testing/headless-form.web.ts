/*
 * Drives a real form component without a screen, on a device kept in memory, so that tests can
 * enter answers, finish, leave or kill the application and read what was stored. `start` builds
 * the actions, which both the form's own saves and `press` run; `open` then shows the first stored
 * document or a new one. `enter` and `press` work on the form that `open` has created and need it
 * to be there. Pictures are known by name: their files contain that name as text, which is how it
 * is found again after storage.
 */
import '@angular/compiler';
import { createComponent } from '@angular/core';
import type { ComponentRef } from '@angular/core';
import { NEVER, finalize, map, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { SubmitForm } from '#lib/actions/submit-form/submit-form.action';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { Context } from '#lib/config-forms/definitions/context';
import type { FormData } from '#lib/config-forms/definitions/context';
import type { DocumentRecord } from '#lib/documents/document-types';
import { FormComponent } from '#lib/elements/form/form.component';
import { Form } from '#lib/elements/form/form.definition';
import { getFormValue } from '#lib/elements/framework/form-value';
import { MediaQuestion } from '#lib/elements/media-question/media-question.definition';
import { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import type { InputMedia } from '#lib/storage/files/media-value';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { MemoryDevice } from '#lib/synchronisation/testing/memory-device.web';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import type { FormAnswers, FormProgram, FormSettings } from './form-program';

const TABLE = 'customer';
/**
 * `toName` spells the same two words in its pattern, so a further part has to be added there as
 * well.
 */
const PARTS = ['thumb', 'picture'] as const;

/** Stands for whatever follows a save, such as an exchange with a back end. */
class Exchange extends Action {
  duration?: number;

  override execute(): Observable<ActionReport> {
    // Compared with `undefined`, so a duration of 0 still ends. Without a duration the run never
    // reports, and `press` stays blocked until the next `start`.
    const end = this.duration === undefined ? NEVER : timer(this.duration);
    return end.pipe(map(() => this.getSuccessReport()));
  }
}

/** A form that saves by itself and has a "Finish", without its screen. */
export class HeadlessForm extends MemoryDevice implements FormProgram {
  private actions: Action[] = [];
  private shown?: ComponentRef<FormComponent>;
  /**
   * True from the press until its run has ended in whatever way; the form's own saves do not set
   * it.
   */
  private isPressed = false;
  /** What the pictures of the open form are, by what they show. */
  private pictures = new Map<string, unknown>();

  override async start(settings: FormSettings): Promise<void> {
    await super.start(settings);
    // The accessor is static, so each start replaces the services that an earlier one has left
    // there.
    StaticServiceAccessor.setService('accessStoreService', this.get(AccessStoreService));
    StaticServiceAccessor.setService('databaseSQLService', this.get(DatabaseSQLService));
    StaticServiceAccessor.setService('fileManagerService', this.get(FileManagerService));
    StaticServiceAccessor.setService('updateStoreService', this.get(UpdateStoreService));
    const submission = { type: 'storeDB', database: TABLE, activation: true };
    const exchange = { duration: settings.exchange, activation: true, queueOrder: 1 };
    this.actions = [
      Object.assign(new SubmitForm(), submission),
      Object.assign(new Exchange(), exchange),
    ];
    // A run that was cut off or never ends may have left the flag set.
    this.isPressed = false;
  }

  async open(): Promise<void> {
    // Only the first row is shown. An empty table gives `undefined`, from which `show` makes a new
    // form.
    const [document] = await this.read(TABLE);
    const stored = (document?.photos ?? []) as unknown[];
    const texts = await this.readPictures(stored);
    // Text and stored value belong together by their index. Keeping the stored value under its
    // name lets `enter` hand the same picture back instead of a new capture.
    this.pictures = new Map(texts.map((text, index) => [toName(text), stored[index]]));
    this.show(document);
    // The questions appear.
    await new Promise((resolve) => setTimeout(resolve, 10));
    // Angular leaves disabled controls out of a group's `value`, so the questions are enabled
    // before answers are entered.
    this.form.enable();
  }

  /**
   * A name seen before gets the same entry again, so entering equal answers twice does not look
   * like a new picture. Controls whose value says the same stay untouched and report no change.
   */
  enter({ photos, ...texts }: FormAnswers): void {
    const entries = photos.map((name) => {
      const entry = this.pictures.get(name) ?? capture(name);
      this.pictures.set(name, entry);
      return entry;
    });
    for (const [key, answer] of Object.entries({ ...texts, photos: entries })) {
      const control = this.form.controls[key];
      if (JSON.stringify(control.value) !== JSON.stringify(answer)) {
        // `setValue` does not make a control dirty, and it tells listeners at once. Marked first,
        // the control already counts as answered by the user when they look, as `isUnanswered`
        // does.
        control.markAsDirty();
        control.setValue(answer);
      }
    }
  }

  press(): void {
    const { internalFormData } = this.component;
    if (this.isPressed || !internalFormData) {
      return;
    }
    // Set before subscribing, because a run may end at once and `finalize` must have the last
    // word.
    this.isPressed = true;
    // The context carries this same object, so the run sees the answers as they were at the press.
    internalFormData.inProgressFormValue = getFormValue(this.form);
    const context = new Context({ OriginElement: 'SubmittButton', formData: internalFormData });
    this.get(ActionService)
      .executeActions(this.actions, context)
      .pipe(finalize(() => (this.isPressed = false)))
      .subscribe();
  }

  /**
   * Does nothing when no form was opened yet.
   */
  leave(): void {
    this.shown?.destroy();
  }

  /**
   * Columns without a value are read as empty text, so that they compare equal to a field left
   * empty.
   */
  async readAnswers(): Promise<FormAnswers[]> {
    const documents = await this.read(TABLE);
    return Promise.all(
      documents.map(async ({ name, note, photos }) => ({
        name: String(name ?? ''),
        note: String(note ?? ''),
        photos: (await this.readPictures(photos)).map(toName),
      })),
    );
  }

  private get component(): FormComponent {
    return (this.shown as ComponentRef<FormComponent>).instance;
  }

  private get form(): FormComponent['form'] {
    return this.component.form;
  }

  private show(baseDocument?: DocumentRecord): void {
    const elements = [
      Object.assign(new TextboxQuestion(), { id: 'name', key: 'name' }),
      Object.assign(new TextboxQuestion(), { id: 'note', key: 'note' }),
      Object.assign(new MediaQuestion(), { id: 'photos', key: 'photos', multiple: true }),
    ];
    const formData: Partial<FormData> = baseDocument
      ? { formType: 'edit', baseDocument }
      : { formType: 'new' };
    this.shown = createComponent(FormComponent, { environmentInjector: this.injector });
    // Definition and page data have to be set before `detectChanges`, which initialises the
    // component with them.
    this.component.elementDefinition = Object.assign(new Form(), {
      id: 'form',
      elements,
      usePageData: true,
      executeActionsOnValueChange: true,
      valueChangeDebouceTime: 2000,
      actionList: { actions: this.actions },
    });
    this.component.pageData = { currentRoute: 'visit', entryData: { formData }, flowData: {} };
    this.shown.changeDetectorRef.detectChanges();
  }
}

/**
 * For "A" this gives two files, "thumb A" and "picture A", each with its name as its content.
 */
function capture(name: string): InputMedia {
  const parts = PARTS.map((type) => [
    type,
    { type, fileWeb: new File([`${type} ${name}`], `${type} ${name}`) },
  ]);
  return { object: 'InputMedia', ...Object.fromEntries(parts) };
}

/** What a picture shows, from the texts of its files. */
function toName(texts: string): string {
  // "thumb A, picture A" becomes "A", as the set keeps equal names once. Files of different
  // pictures show: "thumb A, picture B" becomes "A and B". A name must not contain a comma
  // followed by a space.
  const names = new Set(texts.split(', ').map((text) => text.replace(/^(thumb|picture) /, '')));
  return [...names].join(' and ');
}
