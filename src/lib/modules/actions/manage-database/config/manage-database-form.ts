/*
 * Describes the form of the action that creates the databases of the app: one field, username,
 * between two notes. The field holds an expression whose result becomes part of the database name,
 * which is why the notes tell when to run the action and what a change of name leaves behind.
 */
import type { ManageDatabase } from '#lib/actions/manage-database/manage-database.action';
import { code, formOf, note } from '#lib/config-forms/designer/form/form-definition';

export const manageDatabaseForm = formOf<ManageDatabase>({
  heading: 'Manage Database',
  below: [
    note(
      "Cette action permet de générer les bases de données de l'app.\n" +
        "- Elle doit être appelée après l'authentification de l'utilisateur et avant une éventuelle syncrho.\n" +
        "- Cet ordre d'appel permet d'utiliser le nom de l'utilisateur dans la base de donnée pour séparer les bases des différents utilisateurs (chaucun chez soit)",
    ),
    code('username', 'username', {
      help:
        "A saisir pour permettre d'intégrer l'identifiant unique de l'utilisateur au nom de la base de donnée.\n" +
        'Champ évalué',
    }),
    note(
      "Un autre nom ouvre une autre base. Si l'app est déjà utilisée, faites d'abord synchroniser tout le monde : ce qui n'est pas encore envoyé reste dans l'ancienne base.",
    ),
  ],
});
