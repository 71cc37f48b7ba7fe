/*
 * Turns each conflicting place into a question with two radio buttons, one for the designer's
 * value and one for the other person's. The questions arrive with the overlay and are put into
 * words once, while the choices gather in a map under the key of their place. Saving closes the
 * dialog with that map, and cancelling closes it without a result.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { toKey } from '#lib/config-management/online/editing/change-referee';
import type { Answers, EditQuestion } from '#lib/config-management/online/editing/change-referee';
import { isStoredPiece } from '#lib/config-management/online/tree/pieces';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { describeValue, namePlace } from './place-name';

type Side = 'mine' | 'theirs';

/** Asks whose value counts wherever the designer and somebody else changed the same. */
@Component({
  selector: 'app-dialog-changes-cmp',
  template: `
    <h2 class="title">Modifications de quelqu’un d’autre</h2>
    <p>Depuis le début de vos modifications, quelqu'un d'autre a changé la même chose.</p>
    <div class="questions">
      @for (question of questions; track question.key) {
        <fieldset>
          <legend>{{ question.name }}</legend>
          @for (side of sides; track side.name) {
            <label>
              <input
                type="radio"
                [name]="question.key"
                [checked]="answers.get(question.key) === side.name"
                (change)="answers.set(question.key, side.name)"
              />
              <span>{{ side.label }}</span>
              <span class="mono quiet">{{ question[side.name] }}</span>
            </label>
          }
        </fieldset>
      }
    </div>
    <div class="foot">
      <button class="btn large" type="button" (click)="overlay.close()">Annuler</button>
      <button
        class="btn large primary"
        type="button"
        [disabled]="answers.size < questions.length"
        (click)="overlay.close(answers)"
      >
        Enregistrer
      </button>
    </div>
  `,
  styles: `
    .questions {
      display: grid;
      gap: var(--s4);
      max-height: 60vh;
      margin: var(--s4) 0;
      overflow: auto;
    }
    fieldset {
      margin: 0;
      padding: 0;
      border: 0;
    }
    legend {
      padding: 0 0 var(--s1);
      font-weight: 600;
    }
    label {
      display: grid;
      grid-template-columns: auto 72px 1fr;
      gap: var(--s2);
      align-items: baseline;
      padding: var(--s1) 0;
    }
    .mono {
      overflow-wrap: anywhere;
    }
  `,
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogChangesComponent {
  protected readonly overlay = inject<OverlayRef<EditQuestion[], Answers>>(OverlayRef);
  /**
   * Starts empty, so no side is chosen beforehand. Its size is compared with the number of
   * questions: with 2 answers to 3 questions the save button stays disabled. Choosing again
   * overwrites the entry and does not count twice.
   */
  protected readonly answers = new Map<string, Side>();
  /**
   * The names are also fields of a question, which the template reads through question[side.name],
   * so the two must match.
   */
  protected readonly sides: { name: Side; label: string }[] = [
    { name: 'mine', label: 'la mienne' },
    { name: 'theirs', label: 'la sienne' },
  ];
  /**
   * The key tracks the question, names its group of radio buttons and files its answer. Two
   * questions with the same key would share all three.
   */
  protected readonly questions = this.overlay.data.map(({ place, mine, theirs }) => ({
    key: toKey(place),
    name: namePlace(place),
    mine: describe(mine, theirs),
    theirs: describe(theirs, mine),
  }));
}

/** Of a piece that one side deleted, the other one only says that it stays. */
function describe(value: unknown, other: unknown): string {
  // If the designer changed a piece that the other one deleted, describe is called with the piece
  // first and gives "modifié" for "mine". With the arguments swapped it gives "supprimé" for
  // "theirs".
  if (isStoredPiece(value)) {
    return 'modifié';
  }
  // Without a piece on either side, the plain value is shown, such as a text, or "rien" for null.
  return isStoredPiece(other) ? 'supprimé' : describeValue(value);
}
