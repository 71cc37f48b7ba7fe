/*
 * Shows the files the server holds beside those the loaded version uses, and lets the user upload,
 * add, rename and delete them. `allAssets` is a copy of the server's list, fetched again after
 * uploads and deletions, while `versionAssets` is read from the loaded configuration at each
 * access. Changes to the version go through `saveConfigRaw`, changes to the stored files through
 * AssetRequestsService. `assetLoading` is shared by fetching the list and adding a file.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  catchError,
  defer,
  EMPTY,
  filter,
  finalize,
  forkJoin,
  of,
  skip,
  startWith,
  switchMap,
  tap,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { AssetRequestsService } from '#lib/config-management/online/asset-requests.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { whileOpen } from '#lib/config-management/online/while-open';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { findAssetUses, listUses } from '#lib/config-management/online/tree/find-uses';
import type { Asset, ConfigVersion } from '#lib/documents/config-document';
import type { ServerAsset } from '#lib/documents/server-messages';
import { AssetManagementService } from '#variant/config-management/loading/assets/asset-management.service';
import { AssetCardComponent } from './asset-card.component';

/** A file on its way to the server. */
interface Upload {
  /**
   * Progress and failure are written into this same object while it stands in `uploads`, which is
   * how the page sees them.
   */
  file: File;
  /** How much has been sent, from 0 to 1. */
  share: number;
  /** Why the server has not got it. */
  error?: string;
}

/** Manages the media files of the project, and which of them the loaded version uses. */
@Component({
  selector: 'app-asset-cmp',
  imports: [AssetCardComponent],
  templateUrl: './asset.component.html',
  styleUrl: './asset.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AssetComponent {
  protected allAssets: ServerAsset[] = [];
  protected assetLoading = false;
  protected isShowingAll = false;
  protected uploads: Upload[] = [];

  private readonly requests = inject(AssetRequestsService);
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  private readonly files = inject(AssetManagementService);

  constructor() {
    // `skip(1)` passes over the current state and `startWith` asks for the list at once instead,
    // so opening the tab fetches it one time even if all is loaded. Errors are caught inside
    // `switchMap`: caught outside, one failed request would end the refresh on later loads.
    StaticConfig.configLoading
      .pipe(
        skip(1),
        filter((state) => state === 'fullLoaded'),
        startWith(undefined),
        switchMap(() => this.getAllS3Assets().pipe(catchError(() => EMPTY))),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  protected get versionAssets(): Asset[] {
    return StaticConfig.getWholeConfig().assets ?? [];
  }

  protected isAssetInVersion({ assetName }: ServerAsset): boolean {
    // `assetName` identifies a file; `name` is only what the version calls it and can change.
    return this.versionAssets.some((asset) => asset.assetName === assetName);
  }

  /** What the server says of a file of the version. Older versions don't know it. */
  protected describe(asset: Asset): ServerAsset {
    const listed = this.allAssets.find(({ assetName }) => assetName === asset.assetName);
    // Later spreads win: the version's own values go over the server's, and those over the
    // defaults. A file `van.png` that the server doesn't list gets the id `van.png` and an empty
    // `serverUr`.
    return { id: asset.assetName, serverUr: '', ...listed, ...asset };
  }

  protected changeName(asset: Asset, name: string): void {
    this.manager.saveConfigRaw({ type: 'assetChangeName', changeNameAsset: { ...asset, name } });
  }

  protected deleteForCurrentVersion(deletedAsset: Asset): void {
    const message = `Êtes-vous sûr de vouloir supprimer cet asset pour la version actuelle ?${describeUses(deletedAsset.assetName)}`;
    this.notices
      .ask({ title: 'Supprimer', message })
      .pipe(filter(Boolean))
      .subscribe(() => this.manager.saveConfigRaw({ type: 'deleteAsset', deletedAsset }));
  }

  /** The file comes first, so that the page shows it from the start. */
  protected addInConfig(asset: ServerAsset): void {
    const newAsset = { ...asset, name: asset.assetName };
    const version = StaticConfig.config.configVersion as ConfigVersion;
    // A copy that holds the new file alone, so the service gets just this one to fetch and the
    // loaded version isn't touched.
    const configRaw = { ...version.configRaw, assets: [newAsset] };
    this.assetLoading = true;
    // The user may open another branch or project while the file is fetched. `whileOpen` then
    // holds the result back and shows a notice, so the file isn't added to the wrong
    // configuration.
    this.files
      .getAndSaveAssets({ ...version, configRaw })
      .pipe(
        finalize(() => (this.assetLoading = false)),
        whileOpen(this.notices, `${newAsset.name} n'est pas ajouté`),
      )
      .subscribe(() => this.manager.saveConfigRaw({ type: 'addAsset', newAsset }));
  }

  protected delete({ assetName }: ServerAsset): void {
    const message = `Êtes-vous sûr de vouloir supprimer définitivement cet asset pour toutes les versions ?${describeUses(assetName)}`;
    // A refusal is filtered out, so nothing is deleted. The success notice waits until the list
    // has been fetched again.
    this.notices
      .ask({ title: 'Supprimer', message })
      .pipe(
        filter(Boolean),
        switchMap(() => this.requests.delete(assetName)),
        switchMap(() => this.getAllS3Assets()),
      )
      .subscribe({
        next: () => this.notices.show('Suppression effectuée avec succès'),
        error: (failure) =>
          this.notices.show(`Erreur lors de la suppression ${describeFailure(failure)}`),
      });
  }

  protected addAssets(input: HTMLInputElement): void {
    // The files are copied into an array first, because clearing the input empties its `files` as
    // well.
    const uploads = [...(input.files ?? [])].map((file): Upload => ({ file, share: 0 }));
    // The same file may be chosen again.
    input.value = '';
    // The user may close the file dialog without a choice; failures of earlier uploads then stay
    // in view.
    if (uploads.length === 0) {
      return;
    }
    // Earlier failures go, while uploads still running are kept beside the new ones.
    this.uploads = [...this.uploads.filter(({ error }) => !error), ...uploads];
    // `forkJoin` waits for all files of this choice, and would end at the first error if
    // `uploadAsset` let one through.
    forkJoin(uploads.map((upload) => this.uploadAsset(upload)))
      .pipe(
        switchMap(() => this.getAllS3Assets()),
        finalize(() => this.forgetSent(uploads)),
      )
      .subscribe({
        next: () => {
          // Failed files don't reach `error` below. With one failure among three files no success
          // is announced, and the reason stands with the file.
          if (uploads.every(({ error }) => !error)) {
            this.notices.show('Upload effectué avec succès');
          }
        },
        error: (failure) =>
          this.notices.show(`Erreur lors de l'upload ${describeFailure(failure)}`),
      });
  }

  /** Ends in any case, so that the other files go on. */
  private uploadAsset(upload: Upload): Observable<unknown> {
    return this.requests
      .upload(upload.file, (share) => (upload.share = share))
      .pipe(
        tap(() => (upload.share = 1)),
        catchError((failure: unknown) => {
          upload.error = describeFailure(failure);
          // A value is needed here: `forkJoin` gives nothing if one of its sources ends without
          // any.
          return of(undefined);
        }),
      );
  }

  /** What failed stays in view until other files are sent. */
  private forgetSent(uploads: Upload[]): void {
    // Compared by object, not by file name, so another batch that is still running keeps its
    // entries, even for the same file.
    const sent = uploads.filter(({ error }) => !error);
    this.uploads = this.uploads.filter((upload) => !sent.includes(upload));
  }

  private getAllS3Assets(): Observable<ServerAsset[]> {
    // `defer` raises the flag on subscription, not when the observable is built. `finalize` lowers
    // it after success, failure and cancellation alike.
    return defer(() => {
      this.assetLoading = true;
      return this.requests.getAll();
    }).pipe(
      tap((assets) => (this.allAssets = assets)),
      finalize(() => (this.assetLoading = false)),
    );
  }
}

/** The server says more than the browser. */
function describeFailure(failure: unknown): string {
  // The message in the body of the answer comes first, then the one of the error itself. A plain
  // string has neither and is shown as it is.
  const { error, message } = failure as { error?: { message?: string } | null; message?: string };
  return error?.message ?? message ?? String(failure);
}

/** What would show nothing without the asset, as the end of a question. */
function describeUses(assetName: string): string {
  const uses = findAssetUses(StaticConfig.getWholeConfig(), assetName);
  // Begins with a space, as it is appended directly to the question; without uses the question
  // stays unchanged.
  return uses.length > 0 ? ` S'en servent encore : ${listUses(uses)}.` : '';
}
