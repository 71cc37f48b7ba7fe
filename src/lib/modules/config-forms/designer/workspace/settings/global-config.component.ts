/*
 * Shows the project settings as a form built from `settingsItems`, while the edits themselves live
 * in `EditedSettingsService`. The component provides itself as `FormInHand`, so whatever injects
 * that below it gets this very instance and can save through `saveWithStyles`.
 */
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ClipboardCopy } from '#lib/config-forms/designer/clipboard/clipboard-copy';
import { FormInHand } from '#lib/config-forms/designer/fields/form-in-hand';
import { FormItemsComponent } from '#lib/config-forms/designer/form/form-items.component';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EditedSettingsService } from './edited-settings.service';
import { settingsItems } from './settings-items';

/** The tab for the settings of a whole project. */
@Component({
  selector: 'app-global-config-cmp',
  imports: [CdkMenu, CdkMenuItem, CdkMenuTrigger, FormItemsComponent],
  templateUrl: './global-config.component.html',
  providers: [{ provide: FormInHand, useExisting: GlobalConfigComponent }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GlobalConfigComponent implements FormInHand {
  protected readonly items = settingsItems;
  protected readonly settings = inject(EditedSettingsService);

  protected save(): void {
    // The result is not needed here.
    this.settings.save().subscribe();
  }

  /** A style of an action's page is saved with the next save of its page. */
  saveWithStyles(): void {
    this.save();
  }

  protected copyGlobalConfigToClipboard(): void {
    // Takes the stored settings from the service, not the edits that are still in the form.
    ClipboardCopy.copy(JSON.stringify(this.settings.stored));
  }

  protected copyConfigToClipboard(): void {
    // Covers the whole configuration, where the method above is limited to the global settings.
    ClipboardCopy.copy(JSON.stringify(StaticConfig.getWholeConfig()));
  }
}
