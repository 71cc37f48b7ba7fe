/*
 * Provides a map from component class to a template that renders this component, for four kinds of
 * elements. The factory creates one instance of a holder component, reads its template references
 * and files them under the classes, so that a user of the token can make views from a template
 * after looking up the class. The holder lives as long as the injector that made the map.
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
import { ELEMENT_TEMPLATES } from '#lib/elements/host/element-templates';
import { LabelAndTextComponent } from '#lib/elements/label-and-text-question/label-and-text.component';
import { TextBoxComponent } from '#lib/elements/textbox-question/text-box.component';
import { LabelComponent } from '#variant/elements/label/label.component';

/** Holds the templates of the elements that a page may have by the hundred. It never shows itself. */
@Component({
  selector: 'app-frequent-elements',
  imports: [ButtonComponent, LabelComponent, LabelAndTextComponent, TextBoxComponent],
  template: `
    <ng-template #label><app-label-cmp /></ng-template>
    <ng-template #button><app-button-cmp /></ng-template>
    <ng-template #textBox><app-textbox-cmp /></ng-template>
    <ng-template #labelAndText><app-label-and-text-cmp /></ng-template>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
class FrequentElementsComponent {
  /**
   * Static queries are resolved while the component is created. The factory reads them right after
   * createComponent, before any change detection, when other queries would still be undefined.
   */
  @ViewChild('label', { static: true }) readonly label!: TemplateRef<unknown>;
  @ViewChild('button', { static: true }) readonly button!: TemplateRef<unknown>;
  @ViewChild('textBox', { static: true }) readonly textBox!: TemplateRef<unknown>;
  @ViewChild('labelAndText', { static: true }) readonly labelAndText!: TemplateRef<unknown>;
}

export function provideFrequentElements(): Provider {
  return {
    provide: ELEMENT_TEMPLATES,
    useFactory: () => {
      const environmentInjector = inject(EnvironmentInjector);
      const elements = createComponent(FrequentElementsComponent, { environmentInjector });
      // The holder is attached to no parent view, so it has to be destroyed by hand when the
      // injector goes.
      inject(DestroyRef).onDestroy(() => elements.destroy());
      return new Map<unknown, TemplateRef<unknown>>([
        [LabelComponent, elements.instance.label],
        [ButtonComponent, elements.instance.button],
        [TextBoxComponent, elements.instance.textBox],
        [LabelAndTextComponent, elements.instance.labelAndText],
      ]);
    },
  };
}
