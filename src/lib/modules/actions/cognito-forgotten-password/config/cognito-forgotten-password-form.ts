/*
 * Describes the designer form of CognitoForgottenPassword: a heading and one code field for the
 * user name expression.
 */
import type { CognitoForgottenPassword } from '#lib/actions/cognito-forgotten-password/cognito-forgotten-password.action';
import { code, formOf } from '#lib/config-forms/designer/form/form-definition';

export const cognitoForgottenPasswordForm = formOf<CognitoForgottenPassword>({
  heading: 'Cognito - Mot de Passe Oublié',
  below: [code('username', 'username')],
});
