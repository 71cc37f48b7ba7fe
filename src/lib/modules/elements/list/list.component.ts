import { Directive, ElementRef, inject } from '@angular/core';
import type { AfterContentInit, AfterViewChecked } from '@angular/core';
import { Subscription, filter, map, shareReplay, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { PagePlaceService } from '#lib/dynamic/navigation/page-place.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { ListRowsManagerService } from '#lib/elements/framework/list-rows-manager.service';
import type { ListRow } from '#lib/elements/framework/list-rows-manager.service';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import { Config } from '#lib/shared/config';
import { TIMERS } from '#lib/shared/timers';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import type { ListDefinition } from './list.definition';
import { NearRows } from './near-rows';
import { arrangeBlocks, getRowKey } from './row-blocks';
import type { RowBlock } from './row-blocks';

const MOST_DESIGNER_ROWS = 3;

/** How high each list was last, so that what is below waits at its place for the rows. */
const heights = new Map<unknown, number>();

/** Reads the rows of a list, and reads them again when an event asks for it. */
@Directive({ host: { '[style.min-height.px]': 'reservedHeight' } })
export abstract class ListComponent<Definition extends ListDefinition = ListDefinition>
  extends BlockAbstract<Definition>
  implements AfterContentInit, AfterViewChecked
{
  /** The rows of the latest load. */
  rows?: Observable<ListRow[]>;
  /** In the designer, the row that the template reads. */
  firstRow?: Observable<ListRow | undefined>;

  /** What the last load gave. It stays on screen until the next one is there. */
  protected shownRows?: ListRow[];
  protected blocks: RowBlock[] = [];
  protected hasFailed = false;
  protected readonly getRowKey = getRowKey;

  protected readonly designer = inject(PageDesigner, { optional: true });
  private readonly transferService = inject(TransferService);
  private readonly listRowsManager = inject(ListRowsManagerService);
  private readonly nearRows = inject(NearRows);
  private readonly pagePlaceService = inject(PagePlaceService);
  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly reloads = new Subscription();
  private load = Subscription.EMPTY;
  private hasNewRows = false;
  /** Where the list was scrolled to when new rows came. */
  private placeBefore = 0;

  ngAfterContentInit(): void {
    if (Config.IS_WEB && EnvironmentLoader.env.configDisplay) {
      document.getElementById('app-emulator')?.style.setProperty('overflow-y', 'scroll');
    }
    const starts: Observable<unknown> = Config.IS_WEB
      ? ConfigParametersService.state
      : awaitAnswer(timer(TIMERS.phoneListStart));
    this.reloads.add(starts.subscribe(() => this.updateRows()));
    this.reloads.add(
      this.transferService.dynamicEvents
        .pipe(filter((event) => event.type === 'ReloadList'))
        // Expressions leave the data out when they mean every list.
        .subscribe(({ data: { listId, filters } = {} }) => {
          if (!listId || listId === this.elementDefinition.id) {
            this.updateRows(filters);
          }
        }),
    );
  }

  ngAfterViewChecked(): void {
    if (this.hasNewRows) {
      this.hasNewRows = false;
      this.startAgainWhenLeft();
      // Rows are built where the user will see them.
      this.pagePlaceService.hold();
      this.nearRows.buildFirst();
      heights.set(this.elementDefinition.id, this.element.offsetHeight);
    }
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.reloads.unsubscribe();
    this.load.unsubscribe();
  }

  /** Reads the rows, with these filters after the list's own. A load that still runs is dropped. */
  updateRows(extraFilters?: Filter[]): void {
    const rows = this.listRowsManager.getRowsObsForList(
      this.elementDefinition,
      this.pageData,
      extraFilters,
    );
    if (this.designer?.isEditing()) {
      this.rows = rows.pipe(
        map((allRows) => allRows.slice(0, MOST_DESIGNER_ROWS)),
        shareReplay({ bufferSize: 1, refCount: true }),
      );
      this.firstRow = this.rows.pipe(map(([firstRow]) => firstRow));
    } else {
      this.rows = rows;
    }
    this.load.unsubscribe();
    this.load = this.rows.subscribe({
      next: (newRows) => {
        this.hasFailed = false;
        this.shownRows = newRows;
        this.blocks = arrangeBlocks(newRows, this.blocks);
        this.hasNewRows = true;
        this.placeBefore = this.getScrollArea()?.scrollTop ?? 0;
      },
      error: (error) => {
        console.error(`The rows of ${this.elementDefinition.id} could not be read`, error);
        this.hasFailed = true;
        this.shownRows = undefined;
        this.blocks = [];
      },
    });
  }

  protected get reservedHeight(): number | undefined {
    const isLoading = !this.shownRows && !this.hasFailed;
    return isLoading ? heights.get(this.elementDefinition.id) : undefined;
  }

  /** What scrolls the rows, when the list does so itself. */
  protected getScrollArea(): Element | null {
    return null;
  }

  /** A few hits end far above the place where the user was among all rows. */
  private startAgainWhenLeft(): void {
    const area = this.getScrollArea();
    if (area && area.scrollHeight <= this.placeBefore) {
      area.scrollTop = 0;
    }
  }
}
