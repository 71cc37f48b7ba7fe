import * as baseModule from '#lib/base/base.module.phone';
import * as staticConfig from '#lib/config-management/model/state/static-config';

/** The modules that the phone's shell asks the library for, in the application and in a code package alike. */
export const modules: Record<string, object> = {
  'base/base.module': baseModule,
  'config-management/state/static-config': staticConfig,
};
