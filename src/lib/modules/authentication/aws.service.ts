import { Injectable, Injector, inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { AwsCommonService } from './aws.service.common';
import type { NewPassword, PasswordQuestions } from './password-questions';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    awsService: AwsService;
  }
}

/** Signs users of the project in, and asks them for a new password when the pool wants one. */
@Injectable({ providedIn: 'root' })
export class AwsService extends AwsCommonService {
  /** The user has to answer before anything goes on. */
  readonly isAsking = new BehaviorSubject(false);

  private readonly injector = inject(Injector);

  override newPasswordDialog(): Promise<string | undefined> {
    return this.ask((dialogs) => dialogs.newPasswordDialog());
  }

  override forgotPasswordDialog(): Promise<NewPassword | undefined> {
    return this.ask((dialogs) => dialogs.forgotPasswordDialog());
  }

  private async ask<Answer>(
    question: (dialogs: PasswordQuestions) => Promise<Answer>,
  ): Promise<Answer> {
    this.isAsking.next(true);
    try {
      const { PasswordDialogsService } =
        await import('./password-dialogs/password-dialogs.service');
      return await question(this.injector.get(PasswordDialogsService));
    } finally {
      this.isAsking.next(false);
    }
  }
}
