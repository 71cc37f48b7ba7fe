import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/loading/config-parameters.service';
import { addTextWrapClass } from '#lib/elements/framework/style-classes';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { LabelCommonComponent } from './label.component.common';

@Component({
  selector: 'app-label-cmp',
  imports: [ElementConfigNameDirective],
  templateUrl: './label.component.web.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelComponent extends LabelCommonComponent {
  protected readonly configParametersService = inject(ConfigParametersService);

  override ngOnInit(): void {
    super.ngOnInit();
    addTextWrapClass(this.elementDefinition);
  }
}
