import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { filter } from 'rxjs';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { openPage } from '#lib/dynamic/navigation/page-address';

/** Says why a page that was asked for does not open, and opens it. */
@Component({
  selector: 'app-closed-page',
  template: `
    @if (isMissing) {
      <p class="note" role="status">
        La page demandée n'appartient pas à la configuration chargée !!
      </p>
    } @else if (closedRoute) {
      <p class="note" role="status">
        <span class="grow">
          La page « {{ closedRoute }} » est protégée et personne n'est connecté : l'application
          revient à « {{ loginPage }} ». Le test de connexion se règle dans « Config globale », la
          protection dans « Modifier la page ».
        </span>
        <button class="btn text" type="button" (click)="openWithoutCheck(closedRoute)">
          L'ouvrir sans contrôle
        </button>
      </p>
    } @else if (lockedRoute) {
      <p class="note" role="status">
        La page « {{ lockedRoute }} » ne s'ouvrira sur aucun appareil : elle est protégée, et le «
        Login test » de « Config globale » est vide. La protection s'enlève dans « Modifier la page
        ».
      </p>
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ClosedPageComponent {
  protected closedRoute?: string;
  private askedRoute?: string;
  private readonly router = inject(Router);
  private readonly parameters = inject(ConfigParametersService);

  constructor() {
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationStart),
        takeUntilDestroyed(),
      )
      .subscribe(({ url }) => this.follow(this.readRoute(url)));
  }

  /**
   * The page on screen is then the one before, or none. While another one opens it is too early to say: a page that
   * was just renamed still has its old address.
   */
  protected get isMissing(): boolean {
    const route = this.router.currentNavigation() ? undefined : this.readRoute(this.router.url);
    return route !== undefined && !ConfigBrowserService.getPage(route);
  }

  protected get loginPage(): string {
    return StaticConfig.globalConfigDecoded.loginPage;
  }

  /** The page that is shown, if it opens only because nobody checks the login here. */
  protected get lockedRoute(): string | undefined {
    const { currentRoute } = StaticConfig.currentState.value;
    const { useCustomLoginTest, loginTest } = StaticConfig.globalConfigRaw.object;
    const letsNobodyIn = useCustomLoginTest !== false && loginTest === '';
    return this.parameters.isLoginCheckDisabled() && letsNobodyIn && isProtected(currentRoute)
      ? currentRoute
      : undefined;
  }

  /** As long as the designer works: the switch is in the connection tab. */
  protected openWithoutCheck(route: string): void {
    this.parameters.loginCheckChange(true);
    void openPage(this.router, route);
  }

  private readRoute(url: string): string | undefined {
    const [, kind, route] = this.router.parseUrl(url).root.children.primary?.segments ?? [];
    return kind?.path === 'dynamic-page' ? route.path : undefined;
  }

  private follow(route?: string): void {
    // Edits come by the loading page.
    if (!route) {
      return;
    }
    const asked = this.askedRoute;
    this.askedRoute = route;
    const hasOpened = StaticConfig.currentState.value.currentRoute === asked;
    const isTurnedAway = !!asked && asked !== route && route === this.loginPage && !hasOpened;
    this.closedRoute = isTurnedAway && isProtected(asked) ? asked : undefined;
  }
}

function isProtected(route: string): boolean {
  const page = ConfigBrowserService.getPage(route);
  return !!page && page.object.loginProtected !== false;
}
