import { Directive, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { map, of, shareReplay } from 'rxjs';
import type { Observable } from 'rxjs';
import type { PageData } from '#lib/config-forms/definitions/context';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import type { CollectionContainer } from './collection-container.definition';

/** One copy of the elements: what they read as their page data. */
interface Item {
  readonly pageData: PageData;
}

/** Most copies are built later than the first ones, and make their own page data only then. */
class CollectionItem implements Item {
  private ownData?: PageData;

  constructor(
    /** The page data as they were when the collection was read, as JSON. */
    private readonly storedData: string,
    private readonly collectionData: unknown,
  ) {}

  get pageData(): PageData {
    if (!this.ownData) {
      this.ownData = JSON.parse(this.storedData) as PageData;
      this.ownData.entryData = {
        ...this.ownData.entryData,
        collectionData: this.collectionData,
      };
    }
    return this.ownData;
  }
}

/** Shows the same elements once for each item. */
@Directive()
export abstract class CollectionContainerCommonComponent
  extends BlockAbstract<CollectionContainer>
  implements OnInit
{
  elementsObs?: Observable<Item[]>;
  /** In the designer, the item that the template reads. */
  firstElementObs?: Observable<Item | undefined>;

  protected readonly designer = inject(PageDesigner, { optional: true });
  private readonly evalService = inject(EvalService);

  ngOnInit(): void {
    const { sourceType, repeatNumber } = this.elementDefinition;
    if (sourceType === 'repeat') {
      this.elementsObs = of(this.createArray(repeatNumber, this.pageData));
    } else if (sourceType === 'pictureCollection') {
      this.elementsObs = this.getCollectionItems();
      this.firstElementObs = this.elementsObs.pipe(map(([firstItem]) => firstItem));
    }
  }

  /** Items that all share the page data. */
  createArray(count: number, pageData: PageData): Item[] {
    const items: Item[] = [];
    for (let index = 0; index < count; index++) {
      items.push({ pageData });
    }
    return items;
  }

  private getCollectionItems(): Observable<Item[]> {
    const { pageData } = this;
    return this.evalService
      .getValue(this.elementDefinition.evalImageCollectionSource ?? '', { pageData })
      .pipe(
        map((entries) => {
          const storedData = JSON.stringify(pageData);
          return Array.isArray(entries)
            ? entries.map((entry) => new CollectionItem(storedData, entry))
            : [];
        }),
        shareReplay({ bufferSize: 1, refCount: true }),
      );
  }
}
