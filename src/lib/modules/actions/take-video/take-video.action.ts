/*
 * Asks the video service for a film and, when there is one, puts it in the context and runs the
 * configured actions with it. The result of the capture is passed to reportCapture, which makes
 * the action's report.
 */
import { concatMap, defer, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { reportCapture } from '#lib/actions/capture/report-capture';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context, VideoData } from '#lib/config-forms/definitions/context';
import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';

/** Films a video for a media question, then runs actions that find it in their context. */
@DefinitionExtends('Action')
export class TakeVideo extends Action {
  /**
   * Null when nothing is configured; the video is then still taken and put in the context.
   */
  @ConfigPieceProperty('single')
  actionList!: ActionList | null;

  /** Stands before the time in the name of the file. */
  @InheritableProperty()
  videoPrefix!: string | null;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const service = this.getService('takeVideoService');
    // The service answers null when the user gives up in a browser. The actions are then skipped
    // and null goes on as the result.
    return reportCapture(
      this,
      defer(() => service.takeVideo(this.videoPrefix, context)).pipe(
        concatMap((video) => (video ? this.runActions(video, context) : of(null))),
      ),
      'content',
    );
  }

  override get className(): string {
    return 'TakeVideo';
  }

  private runActions(video: VideoData, context: Context): Observable<VideoData> {
    // Has to be set before the actions start, since they receive this same context.
    context.videoData = video;
    const actions = this.actionList?.actions ?? [];
    // Whatever the actions emit is replaced by the video, which is what the report is about.
    return this.getService('actionService')
      .executeActions(actions, context)
      .pipe(map(() => video));
  }
}
