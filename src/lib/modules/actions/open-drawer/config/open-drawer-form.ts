/*
 * Describes the form for editing an OpenDrawer action: one line with two code fields, of which
 * route proposes what findRoutes finds.
 */
import type { OpenDrawer } from '#lib/actions/open-drawer/open-drawer.action';
import { code, formOf, line } from '#lib/config-forms/designer/form/form-definition';
import { findRoutes } from '#lib/config-forms/designer/form/known-names';

export const openDrawerForm = formOf<OpenDrawer>({
  heading: 'Open Drawer',
  below: [line(code('route', 'Route', { proposals: findRoutes }), code('evalRoute', 'evalRoute'))],
});
