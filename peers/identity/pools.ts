/** One of the two separate circles of people who sign in. */
export interface Pool {
  userPoolId: string;
  clientId: string;
}

/** Those who use the applications, and those who design them: neither's sign-in counts for the other. */
export const pools = {
  users: { userPoolId: 'eu-west-1_FieldUser', clientId: 'applicationplayer000000001' },
  designers: { userPoolId: 'eu-west-1_Designers', clientId: 'applicationdesigner0000001' },
} satisfies Record<string, Pool>;

export type PoolName = keyof typeof pools;

export function findPool(clientId: unknown): PoolName | undefined {
  const names = Object.keys(pools) as PoolName[];
  return names.find((name) => pools[name].clientId === clientId);
}
