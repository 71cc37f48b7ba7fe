import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { forkJoin, map, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { parseCss } from './parse-css';
import type { RuleSet } from './parse-css';

/** The rule sets that count on each platform. */
export interface ParsedCss {
  web: RuleSet[];
  android: RuleSet[];
  ios: RuleSet[];
}

/** Tells what the application's own style sheets set for a class. Nothing calls it yet. */
@Injectable({ providedIn: 'root' })
export class CssParserService {
  private readonly http = inject(HttpClient);
  private globalCss?: ParsedCss;

  getParsedCssForClass(className: string): Observable<ParsedCss> {
    return this.getGobalParsedCss().pipe(map((css) => this.extractClassInfo(css, className)));
  }

  /** Reads the style sheets once. After a failure the next call tries again. */
  getGobalParsedCss(): Observable<ParsedCss> {
    return this.globalCss
      ? of(this.globalCss)
      : this.loadAllParsedCss().pipe(
          tap((css) => {
            this.globalCss = css;
            console.info('computed styles', css);
          }),
        );
  }

  /** A more specific style sheet wins over those that it shares with others. */
  loadAllParsedCss(): Observable<ParsedCss> {
    return forkJoin({
      common: this.loadParsedCss('web-and-app-common.css'),
      app: this.loadParsedCss('app-common.css'),
      android: this.loadParsedCss('android-specific.css'),
      ios: this.loadParsedCss('ios.specific.css'),
      web: this.loadParsedCss('web-specific.css'),
    }).pipe(
      map(({ common, app, android, ios, web }) => {
        const appCommon = this.cssMerge(app, common);
        return {
          web: this.cssMerge(web, common),
          android: this.cssMerge(android, appCommon),
          ios: this.cssMerge(ios, appCommon),
        };
      }),
    );
  }

  loadParsedCss(fileName: string): Observable<RuleSet[]> {
    return this.http.get(`css/${fileName}`, { responseType: 'text' }).pipe(map(parseCss));
  }

  extractClassInfo({ web, android, ios }: ParsedCss, className: string): ParsedCss {
    return {
      web: this.extractClassSpecifi(web, className),
      android: this.extractClassSpecifi(android, className),
      ios: this.extractClassSpecifi(ios, className),
    };
  }

  extractClassSpecifi(ruleSets: RuleSet[], className: string): RuleSet[] {
    return ruleSets.filter(({ selector }) => selector === `.${className}`);
  }

  /** Copies of the first rule sets, with what only the second ones set. */
  cssMerge(primary: RuleSet[], secondary: RuleSet[]): RuleSet[] {
    const merged = structuredClone(primary);
    for (const ruleSet of structuredClone(secondary)) {
      const known = merged.find(({ selector }) => selector === ruleSet.selector);
      if (!known) {
        merged.push(ruleSet);
        continue;
      }
      for (const rule of ruleSet.rules) {
        if (!known.rules.some(({ directive }) => directive === rule.directive)) {
          known.rules.push(rule);
        }
      }
    }
    return merged;
  }

  /** Writes what the rule sets hold, without their selectors. */
  decodeParsedCss(ruleSets: RuleSet[]): string {
    return ruleSets
      .map(({ rules }) => {
        const lines = rules.map(({ directive, value }) => `\n    ${directive}: ${value};`);
        return `{${lines.join('')}\n}`;
      })
      .join('');
  }

  testCssMerge(primary: string, secondary: string): RuleSet[] {
    return this.cssMerge(parseCss(primary), parseCss(secondary));
  }
}
