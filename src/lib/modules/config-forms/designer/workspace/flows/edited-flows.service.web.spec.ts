/*
 * Checks that a change made in the flows tab is merged with changes made to the settings after the
 * tab was opened. The setup stores one flow, lets the service read it and renames `visit` to
 * `round`. Each case then alters the settings directly and saves, and the saved flow has to show
 * both changes.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { forgetCommits, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { EditedSettingsService } from '#lib/config-forms/designer/workspace/settings/edited-settings.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import {
  registerTestKinds,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { Flow, PageGroup } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { EditedFlowsService } from './edited-flows.service';

useTestPlatform();

const write = (route: string, key: string): PageGroup => ({
  type: 'write',
  routes: [route],
  writeVariables: [{ key, type: 'constantValue', value: 1 }],
  readVariables: [],
  deleteVariables: [],
});

let designer: Witness;
let flows: EditedFlowsService;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  registerTestKinds();
  useConfiguration([]);
  designer = startDesigner();
  TestBed.inject(EditedSettingsService).takeBack();
  // Has to come before the first read of the service, which clones these flows to compare with
  // later.
  edited().flows = [
    { name: 'visits', pageGroups: [write('home', 'visit'), write('list', 'site')] },
  ];
  flows = TestBed.inject(EditedFlowsService);
  // The tab is open, and a variable has got another name.
  const [visits] = flows.displayedflows;
  // Written through the part, since its change count decides whether the flow is rebuilt from its
  // entries.
  flows.part.part(visits).part(visits.properties[0]).write('flowValue', 'round');
});
afterEach(async () => {
  await forgetCommits(designer.pending);
  vi.restoreAllMocks();
});

const edited = () => StaticConfig.globalConfigEdited.transitionManager;

// The opened flow still holds `site` when the settings lose it, and saving must not bring it back.
it.each<{ meanwhile: string; change: (flow: Flow) => void; name?: string; keys: string[] }>([
  {
    meanwhile: 'got another page group',
    change: ({ pageGroups }) => pageGroups.push(write('site', 'new')),
    keys: ['round', 'site', 'new'],
  },
  {
    meanwhile: 'lost one',
    change: ({ pageGroups }) => pageGroups.pop(),
    keys: ['round'],
  },
  {
    meanwhile: 'got another name',
    change: (flow) => (flow.name = 'tours'),
    name: 'tours',
    keys: ['round', 'site'],
  },
])('saves a change in a flow that $meanwhile in the settings', async (given) => {
  const { change, name = 'visits', keys } = given;
  // Changes the settings in place, while the service keeps its own clone of how they were.
  change(edited().flows[0]);
  expect(await firstValueFrom(flows.save())).toBe(true);
  // Read from the raw configuration, to see what was saved and not what is being edited.
  const stored = StaticConfig.globalConfigRaw.object.transitionManager?.object.flows ?? [];
  expect(
    stored.map((flow) => [
      flow.name,
      flow.pageGroups.flatMap(({ writeVariables }) => writeVariables?.map(({ key }) => key)),
    ]),
  ).toEqual([[name, keys]]);
});
