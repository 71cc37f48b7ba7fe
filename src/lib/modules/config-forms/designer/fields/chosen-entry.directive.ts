import { Directive, ElementRef, EventEmitter, Output, inject } from '@angular/core';

/**
 * Where Escape keeps the entry at which an open list was. A click then tells that one was chosen. Other
 * browsers don't name their platform.
 */
const { userAgentData } = navigator as { userAgentData?: { platform: string } };
const escapeKeepsEntry = ['Windows', 'Linux', 'Chrome OS'].includes(userAgentData?.platform ?? '');

/**
 * A drop-down whose entries do something. Only an entry counts that was chosen with a press or Enter, while
 * arrow keys change a closed one at each step. It goes on showing what was there before.
 */
@Directive({
  selector: 'select[chosen]',
  host: {
    '(pointerdown)': 'begin("press")',
    '(keydown)': 'onKey($event)',
    '(keypress)': 'beginKey()',
    '(change)': 'onChange($event)',
    '(click)': 'onClick()',
    '(blur)': 'takeBack()',
  },
})
export class ChosenEntryDirective {
  @Output() readonly chosen = new EventEmitter<HTMLOptionElement>();

  private readonly select = inject<ElementRef<HTMLSelectElement>>(ElementRef).nativeElement;
  private valueBefore = '';
  /** An entry is shown that nobody has chosen yet. */
  private isPending = false;
  /** What the next event of the drop-down comes from. */
  private cause: 'press' | 'key' | 'list' = 'list';

  protected begin(cause: 'press' | 'key'): void {
    this.cause = cause;
    if (!this.isPending) {
      this.valueBefore = this.select.value;
    }
  }

  protected beginKey(): void {
    this.begin('key');
    // The key may open the list, of whose own keys browsers say nothing.
    setTimeout(() => (this.cause = 'list'));
  }

  protected onKey(event: KeyboardEvent): void {
    this.beginKey();
    if (event.key === 'Escape') {
      this.takeBack();
    } else if (event.key === 'Enter' && this.isPending) {
      event.preventDefault();
      this.choose();
    }
  }

  protected onChange({ isTrusted }: Event): void {
    this.isPending = true;
    const isStep = this.cause === 'key' || escapeKeepsEntry;
    this.cause = 'list';
    if (!isTrusted || !isStep) {
      this.choose();
    }
  }

  protected onClick(): void {
    if (this.isPending && this.cause === 'list') {
      this.choose();
    }
    this.cause = 'list';
  }

  protected takeBack(): void {
    if (this.isPending) {
      this.isPending = false;
      this.select.value = this.valueBefore;
    }
  }

  private choose(): void {
    const [option] = this.select.selectedOptions;
    this.takeBack();
    this.chosen.emit(option);
  }
}
