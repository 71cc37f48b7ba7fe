import type { PoolName } from './pools.ts';
import type { NewUser } from './user-directory.ts';

/** Whom a new installation knows. They guard nothing but the sample data. */
export const sampleUsers: Record<PoolName, NewUser[]> = {
  users: [
    {
      userName: 'lea',
      name: 'Léa Martin',
      email: 'lea@atelier-nord.example',
      password: 'Workshop-1',
      isTemporary: false,
    },
    {
      userName: 'noah',
      name: 'Noah Petit',
      email: 'noah@atelier-nord.example',
      password: 'Welcome-1',
      isTemporary: true,
    },
  ],
  designers: [
    {
      userName: 'designer',
      name: 'Camille Durand',
      email: 'camille@atelier-nord.example',
      password: 'Drawing-1',
      isTemporary: false,
    },
  ],
};
