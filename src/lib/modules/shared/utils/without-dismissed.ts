/** The pieces of a list that count: a designer may dismiss single ones, and they stay in the list. */
export function withoutDismissed<Piece extends { isDismissed?: boolean | null }>(
  pieces: readonly Piece[] | null | undefined,
): Piece[] {
  return pieces?.filter(({ isDismissed }) => !isDismissed) ?? [];
}
