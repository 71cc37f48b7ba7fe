import { defer } from 'rxjs';
import type { Observable } from 'rxjs';
import { reportCapture } from '#lib/actions/capture/report-capture';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { Config } from '#lib/shared/config';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { getMediaFolder } from '#lib/storage/files/media-folder';

/** Takes a picture for a media question. A browser ignores both settings. */
@DefinitionExtends('Action')
export class TakePicture extends Action {
  /** Whether the user marks the picture before it is kept. */
  @InheritableProperty()
  drawing!: boolean | null;

  /** The longer side of the kept picture, in pixels. */
  @InheritableProperty(1200)
  pictureMaxDimension!: number;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const folder = Config.IS_WEB ? '' : getMediaFolder();
    const capture = defer(() =>
      this.getService('takePictureService').takePicture(
        folder,
        this.drawing === true,
        Number(this.pictureMaxDimension),
        context,
      ),
    );
    return reportCapture(this, capture);
  }

  override get className(): string {
    return 'TakePicture';
  }
}
