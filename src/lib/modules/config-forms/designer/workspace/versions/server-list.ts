import { Directive, inject } from '@angular/core';
import type { OnDestroy, OnInit, Type } from '@angular/core';
import type { HttpErrorResponse } from '@angular/common/http';
import { Subscription, catchError, defer, filter, map, switchMap, tap, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { mergeChanges } from '#lib/config-management/online/editing/merge-changes';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigService } from '#lib/config-management/online/online-config.service';
import { reasonOf } from '#lib/config-management/online/reason-of';
import { whileOpen } from '#lib/config-management/online/while-open';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { projectLoads } from './project-loads';

interface Entry {
  id: string;
}

/** A list that the server keeps of the loaded project. Its entries are made and changed in a dialog. */
@Directive()
export abstract class ServerList<Item extends Entry> implements OnInit, OnDestroy {
  protected isLoading = true;
  protected entries: Item[] = [];
  protected readonly online = inject(OnlineConfigService);
  protected readonly notices = inject(NoticesService);
  /** What the notices call an entry. */
  protected abstract readonly noun: string;
  /** Closes with what was typed, or with an empty text. */
  protected abstract readonly dialog: Type<unknown>;
  private readonly overlays = inject(OverlayService);
  private readonly loads = new Subscription();

  ngOnInit(): void {
    this.loads.add(projectLoads.subscribe(() => this.onLoad()));
  }

  ngOnDestroy(): void {
    this.loads.unsubscribe();
  }

  refresh(): void {
    // The designer has been told of a failure.
    this.fetch().subscribe({ error: () => undefined });
  }

  protected onLoad(): void {
    // Another project may have been loaded.
    this.entries = [];
    this.refresh();
  }

  protected abstract request(projectCode: string): Observable<Item[]>;

  /** Hands what was listed to the designer's state. */
  protected abstract keep(entries: Item[]): void;

  protected fetch(): Observable<Item[]> {
    const projectCode = StaticConfig.configCode ?? '';
    return defer(() => {
      this.isLoading = true;
      return this.request(projectCode);
    }).pipe(
      tap({
        next: (entries) => {
          // A slow answer may be that of the project before.
          if (projectCode === StaticConfig.configCode) {
            this.keep(entries);
            this.show(entries);
          }
        },
        error: (failure) => {
          this.show([]);
          console.error(`Error fetch ${this.noun}s`, failure);
          this.notices.show(`Error : cannot get ${this.noun}`);
        },
      }),
    );
  }

  /**
   * Opens the dialog with an entry, or empty, and sends what it closes with. When the server refuses, the
   * dialog opens again with all that was typed.
   */
  protected edit(
    entry: Item | undefined,
    width: string,
    own: Partial<Item>,
    send: (entry: Item) => Observable<unknown>,
    data = entry,
  ): void {
    this.overlays
      .open<Item | undefined, Item | ''>(this.dialog, { data, label: this.noun, width })
      .closed.pipe(filter((typed) => !!typed))
      .subscribe((typed) => {
        const complete = { ...typed, ...own };
        const { configCode } = StaticConfig;
        const openAgain = () => {
          if (configCode === StaticConfig.configCode) {
            this.edit(entry, width, own, send, complete);
          }
        };
        const change = entry ? this.takeOver(entry, complete, send) : send(complete);
        this.report(change, 'successfully saved', 'cannot save', openAgain);
      });
  }

  protected delete(title: string, message: string, remove: () => Observable<unknown>): void {
    this.notices
      .ask({ title, message, confirmButtonText: 'Supprimer', isDeletion: true })
      .pipe(filter(Boolean))
      .subscribe(() => this.report(remove(), 'successfully removed', 'Cannot remove'));
  }

  protected createId(): string {
    return ComponentUtils.generateId();
  }

  /** The list may be old: what was left alone in the dialog is sent as it is by now. */
  private takeOver(
    listed: Item,
    typed: Item,
    send: (entry: Item) => Observable<unknown>,
  ): Observable<unknown> {
    return this.request(StaticConfig.configCode ?? '').pipe(
      whileOpen(this.notices, "Rien n'est enregistré"),
      map((entries) => entries.find(({ id }) => id === listed.id) ?? listed),
      switchMap((newest) => send(mergeChanges(newest, listed, typed))),
    );
  }

  private report(
    change: Observable<unknown>,
    success: string,
    failing: string,
    onRefusal?: () => void,
  ): void {
    this.isLoading = true;
    const refused = catchError((failure: unknown) => {
      this.isLoading = false;
      onRefusal?.();
      return throwError(() => failure);
    });
    change
      .pipe(
        refused,
        switchMap(() => this.fetch()),
      )
      .subscribe({
        next: () =>
          this.notices.show(`${this.noun[0].toUpperCase()}${this.noun.slice(1)} ${success}`),
        error: (failure: HttpErrorResponse) =>
          this.notices.show(`Error : ${failing} ${this.noun}${reasonOf(failure)}`),
      });
  }

  private show(entries: Item[]): void {
    this.entries = entries;
    this.isLoading = false;
  }
}
