import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { addTextWrapClass } from '#lib/elements/framework/style-classes';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { LabelCommonComponent } from './label.component.common';

@Component({
  selector: 'app-label-cmp',
  imports: [ElementConfigNameDirective],
  templateUrl: './label.component.web.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelComponent extends LabelCommonComponent implements OnInit {
  protected readonly configParametersService = inject(ConfigParametersService);

  ngOnInit(): void {
    addTextWrapClass(this.elementDefinition);
  }

  /** Runs of text have styles of their own, and none from the label. */
  protected get classes(): string {
    return (this.runs.length === 0 && this.elementDefinition.style) || '';
  }
}
