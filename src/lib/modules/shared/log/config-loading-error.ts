/**
 * Ties the text of a failure to a kind of failure, by which getMessage picks what to show. The
 * original text also goes to Error as its message, so a log has it even when the user is shown a
 * translation.
 */
export type ConfigLoadingErrorType =
  | 'UNKNOW'
  | 'ERROR_GETTING_LAST_CONFIG_VERSION_NB'
  | 'FIRST_LOAD_KO_NO_INTERNET_CONNECTION'
  | 'FIRST_LOAD_KO_NO_UNKNOW'
  | 'UNREADABLE_PROJECT';

/** A failed load of a project's configuration, with what the user reads. */
export class ConfigLoadingError extends Error {
  override readonly name = 'ConfigLoadingError';

  /**
   * Built for each instance, since UNREADABLE_PROJECT shows the text given to the constructor.
   */
  readonly messages: Record<ConfigLoadingErrorType, string> = {
    UNKNOW: 'error.config.unknow',
    ERROR_GETTING_LAST_CONFIG_VERSION_NB: '',
    FIRST_LOAD_KO_NO_INTERNET_CONNECTION: 'error.config.lastconfig.nointernet',
    FIRST_LOAD_KO_NO_UNKNOW: 'error.config.lastconfig.unknow',
    UNREADABLE_PROJECT: this.originalMessage,
  };

  constructor(
    readonly originalMessage: string,
    readonly type: ConfigLoadingErrorType,
  ) {
    super(originalMessage);
  }

  isType(type: ConfigLoadingErrorType): boolean {
    return this.type === type;
  }

  /** A translation key, or the text itself. */
  getMessage(): string {
    return this.messages[this.type];
  }

  getOriginalMessage(): string {
    return this.originalMessage;
  }
}
