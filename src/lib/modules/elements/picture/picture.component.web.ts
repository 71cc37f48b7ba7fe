import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { ElementConfigNameDirective } from '#lib/shared/directives/element-config-name.directive';
import { OBJECT_FITS, PictureCommonComponent } from './picture.component.common';

@Component({
  selector: 'app-picture-cmp',
  imports: [ElementConfigNameDirective],
  templateUrl: './picture.component.web.html',
  styleUrl: './picture.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PictureComponent extends PictureCommonComponent implements OnInit {
  webStretch = 'none';

  protected readonly configParametersService = inject(ConfigParametersService);

  ngOnInit(): void {
    this.convertStretch();
  }

  convertStretch(): void {
    this.webStretch = OBJECT_FITS[this.elementDefinition.stretch] ?? 'none';
  }
}
