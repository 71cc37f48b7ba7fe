import { Injectable, InjectionToken, type NgModuleRef, inject } from '@angular/core';
import { versionCode } from '../environments/version-code';
import { CodeLoadingCommonService } from './code-loading.common.service';

/** Builds the shell's root module in the document. */
export const BUILD_SHELL = new InjectionToken<() => Promise<unknown>>('BUILD_SHELL');

/** Starts the player library on the phone. */
@Injectable()
export class CodeLoadingService extends CodeLoadingCommonService {
  /** The running root module of the shell, which a restart destroys. */
  static lastBootstrappedModule: NgModuleRef<unknown> | null = null;

  private readonly buildShell = inject(BUILD_SHELL);

  override getAppVersion(): string {
    return String(versionCode);
  }

  override restart(): void {
    // The new root module must not find the address that asked for this restart.
    void this.router.navigate(['app-init', 'no']).finally(() => {
      CodeLoadingService.lastBootstrappedModule?.destroy();
      this.buildShell().catch((error: Error) => console.error(error.message, error.stack));
    });
  }
}
