/*
 * Tests how a list differs between the designer and the running application, on a page set up with
 * `TestDesigner`. One test goes through both in turn: it shows the list in the designer, sends a
 * reload with a filter, and switches to the simulator. The store is replaced by a spy, whose calls
 * tell how many filters each read had.
 */
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import type { StoredDocument } from '#lib/documents/document-types';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { TestDesigner } from '#lib/elements/framework/testing/test-designer';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { AccessStoreService } from '#lib/storage/store/access-store.service';

describe('a list in the designer', () => {
  const page = useTestPage(new TestDesigner());

  it('shows its template and three rows, and all of them when the application runs', () => {
    // Five documents, so that the three rows of the designer differ from the full list.
    const documents = [1, 2, 3, 4, 5].map((xxx_id) => ({ xxx_id, xxx_table: 'visit' }));
    const read = vi
      .spyOn(TestBed.inject(AccessStoreService), 'getDocumentsOrFail')
      .mockReturnValue(of(documents as StoredDocument[]));
    const countRows = () => page.findAll('app-list-basic-template-cmp').length;
    const extraFilter = { key: 'name', value: 'Bakery' };

    // Set before the list is shown, so that its first load already happens in the designer.
    TestBed.inject(ConfigParametersService).setConfig();
    const label = { class: 'Label', object: { id: 'name', text: 'greeting' } };
    page.show('ListBasic', { id: 'visits', database: 'visit', elements: [label] });
    expect(page.findAll('.template app-label-cmp')).toHaveLength(1);
    expect(countRows()).toBe(3);

    TestBed.inject(TransferService).sendDynamicEvent({
      type: 'ReloadList',
      data: { filters: [extraFilter as never] },
    });
    TestBed.inject(ConfigParametersService).setSimulator();
    page.check();
    expect(page.findAll('.template')).toHaveLength(0);
    expect(countRows()).toBe(5);
    // The reads are the first load, the one of the event with its extra filter, and the one after
    // the switch, which must no longer carry that filter.
    expect(read.mock.calls.map(([, filters]) => filters.length)).toEqual([0, 1, 0]);
  });
});
