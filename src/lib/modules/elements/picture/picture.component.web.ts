/*
 * Translates the stretch of the definition into an object-fit value when the component starts. The
 * result stays in webStretch until convertStretch runs again.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { OnInit } from '@angular/core';
import { OBJECT_FITS, PictureCommonComponent } from './picture.component.common';

@Component({
  selector: 'app-picture-cmp',
  templateUrl: './picture.component.web.html',
  styleUrl: './picture.component.web.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PictureComponent extends PictureCommonComponent implements OnInit {
  webStretch = 'none';

  ngOnInit(): void {
    this.convertStretch();
  }

  convertStretch(): void {
    // A stretch missing from the table gives 'none' here.
    this.webStretch = OBJECT_FITS[this.elementDefinition.stretch] ?? 'none';
  }
}
