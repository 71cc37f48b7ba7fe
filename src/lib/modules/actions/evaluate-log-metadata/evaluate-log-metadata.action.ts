/*
 * Evaluates the configured expressions, turns their present values into "name: value " pieces and
 * joins them into one static text on LogWriterCommon. The text is written only after all
 * expressions have ended, so a failing or silent one leaves the earlier text in place.
 */
import { map, merge, of, toArray } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { LogWriterCommon } from '#lib/shared/log/log-writer.common';
import { presentValues } from '#lib/shared/utils/current-value';

export interface LogMetadata {
  name: string;
  /** An expression that gives the value. */
  evalValue: string;
}

/** Computes the text that every later line of the device log carries. */
@DefinitionExtends('Action')
export class EvaluateLogMetadata extends Action {
  @InheritableProperty(null)
  metaData!: LogMetadata[] | null;

  override execute(): Observable<ActionReport> {
    // A missing or empty list counts as success and does not clear the text of an earlier run.
    if (!this.metaData?.length) {
      console.warn('not log meta data to compute', this.id);
      return of(this.getSuccessReport());
    }
    const evalService = this.getService('evalService');
    const pairs = this.metaData.map(({ name, evalValue }) =>
      evalService.getValue(evalValue).pipe(
        presentValues(),
        map((value) => `${name}: ${value} `),
      ),
    );
    // Pieces are collected in the order in which they arrive, which is the list's order when the
    // values come synchronously.
    return merge(...pairs).pipe(
      toArray(),
      map((texts) => {
        // The space at the end of each piece is the separator: 'user: Ann ' and 'site: 12 ' give
        // 'user: Ann site: 12 '.
        const text = texts.join('');
        console.log('update log metadata', text);
        // Replaces the whole text; pairs from an earlier run are not merged in.
        LogWriterCommon.currentMetaData = text;
        return this.getSuccessReport();
      }),
    );
  }

  override get className(): string {
    return 'EvaluateLogMetadata';
  }
}
