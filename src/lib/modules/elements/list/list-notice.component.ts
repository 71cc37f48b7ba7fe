/*
 * Shows one message in place of a list's rows: a failure, the loading or an empty list. The two
 * inputs decide between them, and failure is tested first, so it wins when both are true. With
 * both false, the list counts as read and empty.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { platform } from '#platform';

/** Says why a list shows no rows. */
@Component({
  selector: 'app-list-notice',
  imports: [TranslatePipe],
  template: `
    @if (hasFailed) {
      <p role="alert">{{ failure | translate }}</p>
    } @else if (isLoading) {
      <p role="status" class="app-loading">{{ 'list_loading' | translate }}</p>
    } @else {
      <p>{{ 'list_empty' | translate }}</p>
    }
  `,
  styles: `
    p {
      margin: 0;
      padding: calc(3 * var(--space)) var(--space);
      text-align: center;
      color: var(--color-muted);
    }

    p[role='alert'] {
      /* Has to stand out on a tinted page too. */
      color: color-mix(in srgb, var(--color-danger) 88%, black);
    }

    /* Most lists are there before anybody could read this. */
    .loading {
      animation: appear 250ms 350ms both;
    }

    @keyframes appear {
      from {
        opacity: 0;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListNoticeComponent {
  @Input({ required: true }) isLoading!: boolean;
  /**
   * The message for a failure is chosen once, when the component is created: the platform's
   * obstacle, or 'list_failed' where there is none.
   */
  @Input({ required: true }) hasFailed!: boolean;

  /** Where no database can be kept, it doesn't help to open the page again. */
  protected readonly failure = platform.databases.obstacle ?? 'list_failed';
}
