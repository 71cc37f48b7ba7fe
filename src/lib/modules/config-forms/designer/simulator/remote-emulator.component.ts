/*
 * Embeds the remote phone in a frame, with one link that opens it in a window of its own and one
 * that leads to the logs of the build. The frame and the first link share the same address from
 * ConfigParametersService.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';

/** Shows the phone on which the tests run, and where their build tells how it goes. */
@Component({
  selector: 'app-remote-emulator',
  template: `
    <h1 class="visually-hidden">Emulateur</h1>
    <iframe title="Emulateur" allowfullscreen [src]="parameters.genymotionTrustedUrl"></iframe>
    <p>
      <a #emulator [href]="parameters.genymotionTrustedUrl" (click)="open($event, emulator.href)">
        Emulateur Genymotion
      </a>
      <a target="_blank" rel="noopener" [href]="parameters.currentBuildTrustedUrl">
        Logs codebuild
      </a>
    </p>
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
    }
    iframe {
      display: block;
      width: 100%;
      height: 766px;
      max-height: calc(100vh - 56px);
      border: 0;
      background: var(--surface);
    }
    p {
      display: flex;
      gap: var(--s4);
      padding: var(--s3) var(--s4);
    }
    a {
      color: var(--accent-strong);
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RemoteEmulatorComponent {
  protected readonly parameters = inject(ConfigParametersService);

  /** Opens a window of the size of a phone. */
  protected open(event: Event, address: string): void {
    // Otherwise the browser would also follow the link and leave the designer.
    event.preventDefault();
    // The window has a name, so a second click loads the address in the same window while it is
    // open.
    window.open(address, 'mywin', 'left=20,top=20,width=530,height=900,toolbar=0,resizable=1');
  }
}
