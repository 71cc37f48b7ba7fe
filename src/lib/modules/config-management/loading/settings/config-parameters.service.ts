import { inject, Injectable } from '@angular/core';
import type { SafeResourceUrl } from '@angular/platform-browser';
import { BehaviorSubject } from 'rxjs';
import { Config } from '#lib/shared/config';
import { NsDependencies } from '#variant/shared/ns-dependencies';

/** "config" shows the designer's editing aids on the page, "simulator" the application as it runs. */
export type DisplayState = 'config' | 'simulator';
/** Where the designer's tests run: here, or on a remote Android emulator. */
export type TestState = 'simulator' | 'genymotion';

/** Switches that the designer sets and the player's pages and elements read. */
@Injectable({ providedIn: 'root' })
export class ConfigParametersService {
  static state: BehaviorSubject<DisplayState>;
  static readonly testState = new BehaviorSubject<TestState>('simulator');

  /** Whether the browser's own context menu may open on the simulator. */
  rightClickMenu = false;
  loginCheck = true;
  /** Whether the element form's panel "Ajouter un élément" is open. */
  addElementExpended = false;
  genymotionTrustedUrl?: SafeResourceUrl;
  currentBuildTrustedUrl?: SafeResourceUrl;

  private readonly nsDependencies = inject(NsDependencies);

  constructor() {
    ConfigParametersService.state = new BehaviorSubject<DisplayState>(
      Config.IS_WEB ? 'config' : 'simulator',
    );
  }

  setConfig(): void {
    ConfigParametersService.state.next('config');
  }

  setSimulator(): void {
    ConfigParametersService.state.next('simulator');
  }

  stateChange(config: boolean): void {
    ConfigParametersService.state.next(config ? 'config' : 'simulator');
  }

  isConfig(): boolean {
    return ConfigParametersService.state.value === 'config';
  }

  isSimulator(): boolean {
    return ConfigParametersService.state.value === 'simulator';
  }

  enableGenymotion(): void {
    ConfigParametersService.testState.next('genymotion');
  }

  disableGenymotion(): void {
    ConfigParametersService.testState.next('simulator');
  }

  isGenymotion(): boolean {
    return ConfigParametersService.testState.value === 'genymotion';
  }

  setGenymotionAddress(address: string): void {
    this.genymotionTrustedUrl = this.trust(address);
  }

  setCurrentBuildTrustedUrl(address: string): void {
    this.currentBuildTrustedUrl = this.trust(address);
  }

  enableClickMenu(): void {
    this.rightClickMenu = true;
  }

  disableClickMenu(): void {
    this.rightClickMenu = false;
  }

  isRightClickEnable(): boolean {
    return this.rightClickMenu;
  }

  rigthClickChange(enabled: boolean): void {
    this.rightClickMenu = enabled;
  }

  disableLoginCheck(): void {
    this.loginCheck = false;
  }

  enableLoginCheck(): void {
    this.loginCheck = true;
  }

  isLoginCheckDisabled(): boolean {
    return !this.loginCheck;
  }

  loginCheckChange(disabled: boolean): void {
    this.loginCheck = !disabled;
  }

  /** A server without a certificate names its scheme. */
  private trust(address: string): SafeResourceUrl {
    const url = /^https?:\/\//.test(address) ? address : `https://${address}`;
    return this.nsDependencies.bypassSecurityTrustResourceUrl(url);
  }
}
