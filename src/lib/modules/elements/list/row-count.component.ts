import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import type { OnChanges, SimpleChanges } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** Tells those who listen that a search, or what they did, has left more or fewer rows. */
@Component({
  selector: 'app-row-count',
  template: '{{ text }}',
  host: { role: 'status', class: 'visually-hidden' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RowCountComponent implements OnChanges {
  /** Undefined while nobody knows. */
  @Input({ required: true }) count?: number;

  protected text = '';
  private readonly translateService = inject(TranslateService);

  /** The first rows belong to the page, which is read anyway. */
  ngOnChanges({ count: { previousValue } }: SimpleChanges): void {
    const key = this.count === 0 ? 'list_empty' : 'list_count';
    this.text =
      this.count === undefined || previousValue === undefined
        ? ''
        : this.translateService.instant(key, { count: this.count });
  }
}
