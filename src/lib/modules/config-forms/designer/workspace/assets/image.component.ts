/*
 * Lists the media files of a project and lets the designer upload, rename or delete them. The list
 * is read once a configuration is fully loaded, and again after a rename; an upload or a deletion
 * changes the array in memory instead. These edits note the edited branch before they ask anything
 * of the server, and they end in one shared step that shows a notice and hands that branch to the
 * reload service. Failed reads, uploads and deletions are swallowed here, while a failed rename
 * shows a notice.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, catchError, filter, finalize, switchMap, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OlderAssetRequestsService } from '#lib/config-management/online/older-asset-requests.service';
import type { OlderAsset } from '#lib/config-management/online/older-asset-requests.service';
import { SavedVersionReloadService } from '#lib/config-management/online/saved-version-reload.service';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import type { EditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { AssetCardComponent } from './asset-card.component';

/** Manages the media files of projects that still keep them with the older project API. */
@Component({
  selector: 'app-image-cmp',
  imports: [AssetCardComponent],
  template: `
    <h2 class="title">Gestion des assets</h2>
    <p>Ne supprimez que ceux qu'aucune version n'utilise. Chaque nom doit être unique.</p>
    <input #file type="file" aria-label="Fichier" (change)="upload(file.files?.[0])" />
    <div class="progress wide" [class.idle]="!isLoading"></div>
    @for (asset of assets; track asset.api_id) {
      <app-asset-card [name]="asset.name" [address]="asset.path">
        <span class="field">
          <input #name aria-label="Nom" [value]="asset.name" (input)="asset.name = name.value" />
        </span>
        <button class="btn" type="button" (click)="save(asset)">Sauvegarder</button>
        <button class="btn plain warn" type="button" (click)="delete(asset)">Supprimer</button>
      </app-asset-card>
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ImageComponent {
  protected assets: OlderAsset[] = [];
  protected isLoading = false;
  private readonly requests = inject(OlderAssetRequestsService);
  private readonly notices = inject(NoticesService);
  private readonly savedVersion = inject(SavedVersionReloadService);

  constructor() {
    // Errors are caught on the inner request. Caught further out, one failed read would end this
    // subscription, and a configuration loaded later would no longer refresh the list.
    StaticConfig.configLoading
      .pipe(
        filter((state) => state === 'fullLoaded'),
        switchMap(() => this.getAll().pipe(catchError(() => EMPTY))),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  protected upload(file: File | undefined): void {
    if (!file) {
      return;
    }
    // Taken before the request, because another branch may be open by the time the server answers.
    const place = getEditedBranch();
    this.isLoading = true;
    this.requests
      .upload(file)
      .pipe(
        finalize(() => (this.isLoading = false)),
        catchError(() => EMPTY),
      )
      .subscribe((asset) => {
        this.assets.push(asset);
        this.finish(place, 'Upload effectué avec succès');
      });
  }

  protected save(asset: OlderAsset): void {
    // The text field writes straight into the asset, so a refused name stays in the list; only the
    // request is held back. "my__van" stops here, "my_van" goes on.
    if (asset.name.includes('__')) {
      this.notices.show("Le nom de l'image ne dois pas contenir __ (double underscore)");
      return;
    }
    const place = getEditedBranch();
    // Success is announced once the list has been read again, so a failure of either request ends
    // in the error notice.
    this.requests
      .save(asset)
      .pipe(switchMap(() => this.getAll()))
      .subscribe({
        next: () => this.finish(place, 'Sauvegarde effectuée avec succès'),
        error: () => this.notices.show('Erreur : Impossible de sauvegarder'),
      });
  }

  protected delete(asset: OlderAsset): void {
    const place = getEditedBranch();
    this.notices
      .ask({
        title: `Supprimer ${asset.name}`,
        message: 'Êtes-vous sûr de supprimer cet élément ?',
      })
      .pipe(
        filter(Boolean),
        switchMap(() => this.requests.delete(asset)),
        catchError(() => EMPTY),
      )
      .subscribe(() => {
        // Reached only after a confirmed deletion has been answered: a refusal or a failure
        // completes without a value and leaves the list alone. The comparison is by object
        // identity.
        this.assets = this.assets.filter((each) => each !== asset);
        this.finish(place, 'Suppression effectuée avec succès');
      });
  }

  private getAll(): Observable<OlderAsset[]> {
    // Set as soon as the method is called; finalize resets it on completion, on failure and when a
    // newer read cancels this one.
    this.isLoading = true;
    return this.requests.getAll().pipe(
      tap((assets) => (this.assets = assets)),
      finalize(() => (this.isLoading = false)),
    );
  }

  private finish(place: EditedBranch, notice: string): void {
    this.notices.show(notice);
    this.savedVersion.reloadIn(place);
  }
}
