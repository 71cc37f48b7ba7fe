/*
 * Provides a map from component classes to templates that each create one such component. The
 * factory builds a holder component, takes the templates from it and destroys it together with the
 * injector that ran the factory.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  EnvironmentInjector,
  TemplateRef,
  ViewChild,
  createComponent,
  inject,
} from '@angular/core';
import type { Provider } from '@angular/core';
import { ButtonComponent } from '#lib/elements/button/button.component';
import { LabelAndTextComponent } from '#lib/elements/label-and-text-question/label-and-text.component';
import { TextBoxComponent } from '#lib/elements/textbox-question/text-box.component';
import { LabelComponent } from '#variant/elements/label/label.component';
import { BLOCK_TEMPLATES } from './block-templates';

/** Holds the templates of the elements that a page may have by the hundred. It never shows itself. */
@Component({
  selector: 'app-frequent-blocks',
  imports: [ButtonComponent, LabelComponent, LabelAndTextComponent, TextBoxComponent],
  template: `
    <ng-template #label><app-label-cmp /></ng-template>
    <ng-template #button><app-button-cmp /></ng-template>
    <ng-template #textBox><app-textbox-cmp /></ng-template>
    <ng-template #labelAndText><app-label-and-text-cmp /></ng-template>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
class FrequentBlocksComponent {
  /**
   * A static query is resolved while the component is created. The factory reads the templates
   * right after `createComponent` and never runs change detection, so without `static` they would
   * still be undefined.
   */
  @ViewChild('label', { static: true }) readonly label!: TemplateRef<unknown>;
  @ViewChild('button', { static: true }) readonly button!: TemplateRef<unknown>;
  @ViewChild('textBox', { static: true }) readonly textBox!: TemplateRef<unknown>;
  @ViewChild('labelAndText', { static: true }) readonly labelAndText!: TemplateRef<unknown>;
}

export function provideFrequentBlocks(): Provider {
  return {
    provide: BLOCK_TEMPLATES,
    useFactory: () => {
      const environmentInjector = inject(EnvironmentInjector);
      // The holder is attached to no view that would end it, so the next line ties it to the
      // injector.
      const blocks = createComponent(FrequentBlocksComponent, { environmentInjector });
      inject(DestroyRef).onDestroy(() => blocks.destroy());
      // The keys are the classes themselves, compared by identity, so the label is found only by
      // the class from `#variant`.
      return new Map<unknown, TemplateRef<unknown>>([
        [LabelComponent, blocks.instance.label],
        [ButtonComponent, blocks.instance.button],
        [TextBoxComponent, blocks.instance.textBox],
        [LabelAndTextComponent, blocks.instance.labelAndText],
      ]);
    },
  };
}
