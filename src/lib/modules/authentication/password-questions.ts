export interface NewPassword {
  /** The user received it when he had forgotten his password. */
  verificationCode: string;
  newPassword: string;
}

/** The password that a user has from now on, under the name that he or the pool gave. */
export interface ChosenPassword {
  userName: string;
  password: string;
}

/** What a user may have to answer before the pool lets him in. */
export interface PasswordQuestions {
  newPasswordDialog(): Promise<string | undefined>;
  forgotPasswordDialog(): Promise<NewPassword | undefined>;
}
