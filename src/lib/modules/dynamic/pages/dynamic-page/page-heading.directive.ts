import {
  Directive,
  ElementRef,
  Input,
  afterEveryRender,
  afterNextRender,
  inject,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

const LABEL = 'app-label-cmp';
export const FIRST_LABEL = `${LABEL}:not(button *, [role=listitem] *)`;

/**
 * Tells those who listen to a page, and the tab, which one it is. Its first label is the heading; on a
 * page without one this element is, and names the route.
 */
@Directive({ selector: '[appPageHeading]' })
export class PageHeadingDirective {
  @Input({ required: true, alias: 'appPageHeading' }) route!: string;

  private readonly ownElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** A long form may have none: the browser knows that without a search at each letter. */
  private labels?: HTMLCollection;
  private readonly title = inject(Title);
  private heading?: HTMLElement;
  private text = '';

  constructor() {
    // Labels come and go with their conditions, and change with the language.
    afterEveryRender({ mixedReadWrite: () => this.follow() });
    afterNextRender({ mixedReadWrite: () => this.takeFocus() });
  }

  private follow(): void {
    const page = this.ownElement.parentElement!;
    this.labels ??= page.getElementsByTagName(LABEL);
    const label = this.labels.length > 0 && page.querySelector<HTMLElement>(FIRST_LABEL);
    const labelText = label && label.textContent.trim();
    const heading = (labelText && label) || this.ownElement;
    if (heading !== this.heading) {
      ['role', 'aria-level', 'tabindex'].forEach((name) => this.heading?.removeAttribute(name));
      heading.setAttribute('role', 'heading');
      heading.setAttribute('aria-level', '1');
      heading.setAttribute('tabindex', '-1');
      this.heading = heading;
      this.ownElement.textContent = heading === this.ownElement ? this.route : '';
      this.ownElement.hidden = heading !== this.ownElement;
    }
    this.showTitle(labelText || this.route);
  }

  private showTitle(text: string): void {
    if (text !== this.text) {
      this.text = text;
      const applicationName = StaticConfig.config.configInfo?.name;
      this.title.setTitle([text, applicationName].filter(Boolean).join(' – '));
    }
  }

  /** What was pressed left with its page, or is the way back beside it. The designer keeps the focus. */
  private takeFocus(): void {
    const { activeElement } = document;
    const page = this.ownElement.parentElement!;
    const isBeside = page.parentElement!.contains(activeElement) && !page.contains(activeElement);
    if (isBeside || activeElement === document.body) {
      this.heading?.focus({ preventScroll: true });
    }
  }
}
