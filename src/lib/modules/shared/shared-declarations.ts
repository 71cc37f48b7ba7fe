/*
 * Two lists that both forms of `SharedModule`, phone and web, import and export again, so a pipe
 * added here reaches the templates of both.
 */
import { CommonModule } from '@angular/common';
import { FormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';
import { FromCharCode } from './pipes/from-char-code.pipe';
import { KeysPipe } from './pipes/keys.pipe';
import { OrderByPipe } from './pipes/order-by.pipe';
import { SafePipe } from './pipes/safe.pipe';

export const COMMON_MODULES = [CommonModule, FormsModule, TranslatePipe];
export const PIPES = [OrderByPipe, KeysPipe, SafePipe, FromCharCode];
