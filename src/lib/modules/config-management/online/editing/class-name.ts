/** Why the designer can't give a style class this name. Nothing when he can. */
export function findNameFault(name: string): string | undefined {
  const { length } = name.trim();
  if (length === 0) {
    return 'le nom de class ne doit pas être vide';
  }
  if (length < 3) {
    return 'le nom de class ne doit comporter au moins 3 charactère';
  }
  return /^[a-z0-9-]+$/.test(name)
    ? undefined
    : 'le nom de class ne doit comporter que des lettre minuscules, des chiffres et -';
}
