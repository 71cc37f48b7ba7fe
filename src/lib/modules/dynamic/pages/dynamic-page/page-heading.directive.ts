import {
  Directive,
  ElementRef,
  Input,
  afterEveryRender,
  afterNextRender,
  inject,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { StaticConfig } from '#lib/config-management/state/static-config';

/** Tells those who listen to a page, and the tab, which one it is: by its first label, else by its route. */
@Directive({ selector: '[appPageHeading]', host: { tabindex: '-1' } })
export class PageHeadingDirective {
  @Input({ required: true, alias: 'appPageHeading' }) route!: string;

  private readonly heading = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly title = inject(Title);

  constructor() {
    // The label may change while the page is shown, with the language for one.
    afterEveryRender({ mixedReadWrite: () => this.follow() });
    afterNextRender({ write: () => this.takeFocus() });
  }

  private follow(): void {
    const label = this.heading.parentElement?.querySelector('app-label-cmp');
    const text = label?.textContent.trim() || this.route;
    if (this.heading.textContent !== text) {
      this.heading.textContent = text;
      const applicationName = StaticConfig.config.configInfo?.name;
      this.title.setTitle([text, applicationName].filter(Boolean).join(' – '));
    }
  }

  /** What was pressed left with its page, unless it stands beside the page, as the designer does. */
  private takeFocus(): void {
    if (document.activeElement === document.body) {
      this.heading.focus({ preventScroll: true });
    }
  }
}
