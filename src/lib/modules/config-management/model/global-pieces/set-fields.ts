/** A plain copy of the record without the fields that are not set, as they stand in its JSON text. */
export function withSetFields<Fields extends object>(record: Fields): Fields {
  return Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== undefined),
  ) as Fields;
}
