import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';

/** Few projects sign users in. Those who did can do so again without a network, which takes all of this. */
export const USER_CHECK = new ClassOnDemand(async () => {
  const [{ UserCheck }] = await Promise.all([import('./user-check'), import('./password-hash')]);
  return UserCheck;
});
