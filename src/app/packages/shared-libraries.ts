import * as angularCommon from '@angular/common';
import * as angularHttp from '@angular/common/http';
import * as angularCore from '@angular/core';
import * as angularInterop from '@angular/core/rxjs-interop';
import * as angularForms from '@angular/forms';
import * as angularBrowser from '@angular/platform-browser';
import * as angularRouter from '@angular/router';
import * as translate from '@ngx-translate/core';
import * as rxjs from 'rxjs';
import * as rxjsOperators from 'rxjs/operators';
import * as platform from '#platform';

/**
 * What a code package takes from the shell, since both have to work with the same one. The build of
 * the packages leaves these out, and brings all else.
 */
export const SHARED_LIBRARIES: Record<string, unknown> = {
  '@angular/common': angularCommon,
  '@angular/common/http': angularHttp,
  '@angular/core': angularCore,
  '@angular/core/rxjs-interop': angularInterop,
  '@angular/forms': angularForms,
  '@angular/platform-browser': angularBrowser,
  '@angular/router': angularRouter,
  '@ngx-translate/core': translate,
  rxjs,
  'rxjs/operators': rxjsOperators,
  '#platform': platform,
};
