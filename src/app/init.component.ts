/*
 * Gives the init screen the phone's connection state and calls the inherited retry on the window's
 * online event.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { platform } from '#platform';
import { StartScreenComponent } from '#lib/dynamic/pages/loading-page/start-screen.component';
import { InitCommonComponent } from './init.component.common';

/** The init screen of the phone. */
@Component({
  selector: 'app-init',
  imports: [StartScreenComponent, TranslatePipe],
  templateUrl: './init.component.html',
  host: { '(window:online)': 'retry()' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class InitComponent extends InitCommonComponent {
  override isConnected(): boolean {
    // Any type but "none" counts as connected, even if the server can't be reached.
    return platform.device.connectionType() !== 'none';
  }
}
