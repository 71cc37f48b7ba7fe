import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Notes for those who develop and run the system. */
@Component({
  selector: 'app-readme-cmp',
  templateUrl: './readme.component.html',
  styles: `
    :host {
      display: grid;
      gap: var(--s3);
      min-height: 100%;
      margin: 0 calc(-1 * var(--s4)) calc(-1 * var(--s4));
      padding: var(--s4);
      background: var(--surface-low);
    }
    section {
      padding: var(--s4);
      border-radius: 4px;
      background: var(--surface);
      line-height: 20px;
    }
    h2 {
      margin-bottom: var(--s2);
      font-size: var(--text);
      font-weight: 600;
    }
    ul {
      padding-left: var(--s4);
      list-style: disc;
    }
    ol {
      margin: 0;
      padding-left: var(--s4);
    }
    ul + p {
      margin-top: var(--s2);
    }
    code {
      font: 12px var(--mono);
    }
    a {
      color: var(--accent);
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ReadmeComponent {}
