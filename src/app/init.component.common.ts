/*
 * Hands the route parameters to the loading service and turns failures from StaticLoadingError
 * into a headline and a detail text. A failure sets errorMessage, which also arms retry; retry
 * clears it and restarts the shell. Subclasses only answer whether there is a connection.
 */
import { Directive, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { BehaviorSubject, Subscription } from 'rxjs';
import { CodeLoadingService } from './code-loading.service';
import { StaticLoadingError } from './static-loading-error';

/** Stands while the shell prepares the library, and shows why it cannot go on. */
@Directive()
export abstract class InitCommonComponent implements OnDestroy {
  readonly staticLoadingError = StaticLoadingError;
  /** Translation key of the headline; empty until a failure arrives. */
  errorMessage = '';
  error = '';
  onDeviceDebugMesssage = '';

  protected readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly codeLoadingService = inject(CodeLoadingService);
  private readonly subscriptions = new Subscription();

  constructor() {
    // Must come first: the route subscription writes to the trail, and addLog reads a subject that
    // exists only after this call.
    this.subscribeOnDeviceDebug();
    // The route parameters come at once, and what they start may fail at once.
    this.subscribeError();
    this.subscribeRoute();
  }

  abstract isConnected(): boolean;

  ngOnDestroy(): void {
    // The error subject is static and outlives this component, so a subscription left open would
    // keep a destroyed screen reacting.
    this.subscriptions.unsubscribe();
  }

  /** Also called when the network is back. */
  retry(): void {
    // The headline doubles as the guard. Clearing it before the restart makes a press followed by
    // the network's return restart once, not twice.
    if (this.errorMessage) {
      this.errorMessage = '';
      this.codeLoadingService.restart();
    }
  }

  setErrorMessage(failure: unknown): void {
    // Asked when the failure arrives, so the headline doesn't change if the connection does later.
    const connected = this.isConnected();
    console.log('setErrorMessage', failure, connected);
    this.errorMessage = connected ? 'error.codedl.unknow' : 'error.codedl.nointernet';
    this.error = textOf(failure);
  }

  private subscribeOnDeviceDebug(): void {
    if (!this.staticLoadingError.onDeviceDebug) {
      return;
    }
    // A BehaviorSubject gives its first text at once, and addLog needs its current value to append
    // to.
    StaticLoadingError.onDeviceDebugSubj = new BehaviorSubject('init error display');
    this.subscriptions.add(
      StaticLoadingError.onDeviceDebugSubj.subscribe(
        (trail) => (this.onDeviceDebugMesssage = trail),
      ),
    );
  }

  private subscribeError(): void {
    this.subscriptions.add(
      StaticLoadingError.errorSubj.subscribe((failure) => this.setErrorMessage(failure)),
    );
  }

  private subscribeRoute(): void {
    this.subscriptions.add(
      this.route.params.subscribe({
        next: (parameters) => {
          this.addLog('route sub ok');
          this.codeLoadingService.routeCalled(parameters);
        },
        error: (error: unknown) => this.addLog(`rout sub error ${error}`),
      }),
    );
  }

  private addLog(text: string): void {
    if (this.staticLoadingError.onDeviceDebug) {
      StaticLoadingError.addLog(text);
    }
  }
}

function textOf(failure: unknown): string {
  // An Error's message is not enumerable, so JSON would lose it; a plain object such as { status:
  // 0 } would read "[object Object]" as a string and becomes {"status":0} below.
  if (typeof failure === 'string' || failure instanceof Error) {
    return String(failure);
  }
  return JSON.stringify(failure);
}
