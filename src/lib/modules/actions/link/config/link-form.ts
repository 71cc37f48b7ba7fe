/*
 * Describes the form that edits a Link, where the chosen type decides which other fields appear. A
 * normal page shows its route, an expression for it and, once a route is set, the text of
 * describeFlows on the flows involved. Going back through the history shows the list of pages
 * allowed instead. The debug and performance pages need nothing more.
 */
import type { Link } from '#lib/actions/link/link.action';
import {
  choice,
  code,
  formOf,
  line,
  note,
  texts,
} from '#lib/config-forms/designer/form/form-definition';
import { findRoutes } from '#lib/config-forms/designer/form/known-names';
import { describeFlows } from './link-flows';

export const linkForm = formOf<Link>({
  heading: 'Link',
  below: [
    choice('type', 'type', [
      ['Page normale', 'Page'],
      ['Page de debug', 'DebugPage'],
      ["Page de l'historique", 'HistoryPage'],
      ['Page test perf', 'PerformanceTestPage'],
    ]),
    line(
      code('route', 'Route', { shownWhen: ({ type }) => type === 'Page', proposals: findRoutes }),
      code('evalRoute', 'evalRoute', { shownWhen: ({ type }) => type === 'Page' }),
    ),
    note(describeFlows, { shownWhen: ({ type, route }) => type === 'Page' && route }),
    texts('restricPages', {
      title: 'Retour sur les pages',
      addText: 'Ajouter une page',
      placeholder: 'page',
      // Link reads this list only when it goes back.
      shownWhen: ({ type }) => type === 'HistoryPage',
    }),
    line(
      code('actionRef', 'actionRef', { shownWhen: ({ type }) => isPageLink(type) }),
      choice(
        'force',
        'force',
        [
          ['True', true],
          ['False', false],
        ],
        { shownWhen: ({ type }) => isPageLink(type) },
      ),
    ),
  ],
});

/**
 * Groups the two types for which the form offers actionRef and force.
 */
function isPageLink(type: Link['type']): boolean {
  return type === 'Page' || type === 'HistoryPage';
}
