/*
 * Describes the designer form of CognitoResetPassword: a note on how to wire the action into a
 * page form, then one line with both password expressions.
 */
import type { CognitoResetPassword } from '#lib/actions/cognito-reset-password/cognito-reset-password.action';
import { code, formOf, line, note } from '#lib/config-forms/designer/form/form-definition';

/**
 * Both fields hold expressions, not the passwords themselves. That is why the note asks for a
 * submit action that stores the typed values first: an expression such as the one in its last
 * point reads them from the store.
 */
export const cognitoResetPasswordForm = formOf<CognitoResetPassword>({
  heading: 'Cognito - Changement du mot de passe',
  below: [
    note(
      "L'action de changement de mot de passe cognito doit être intégrée dans un bouton de validation de formulaire.\n" +
        "1. l'utilisateur dont le mot de passe est modifié est celui connecté\n" +
        "2. Le formulaire doit comporter 2 champs, un pour l'ancien mot de passe et un pour le nouveau.\n" +
        '3. Le bouton de validation du formulaire doit comporter 2 actions: Submitform et CognitoResetPassword\n' +
        '4. Le Submitform doit enregistrer les valeurs des champs du formualaire en "Store Local"\n' +
        '5. Les champs "Ancien mot de passe" et "Nouveau mot de passe" sont des evalValue et doivent rechercher les valeurs des champs enregistrés précédemment, par exemple accessStoreService.getData("oldPassword", "static")',
    ),
    line(code('oldPassword', 'Ancien mot de passe'), code('newPassword', 'Nouveau mot de passe')),
  ],
});
