/*
 * Checks that a style lookup climbs to the ancestors by itself, while a translation lookup covers
 * just the names it is handed. The decorators fill both static registries as the classes are
 * declared, before the test runs.
 */
import { StyleValueManager } from '#variant/shared/decorators/style-value-manager';
import { TranslationValueManager } from '#variant/shared/decorators/translation-value-manager';
import { DefinitionExtends, StyleValue, TranslationValue } from './decorators';

describe('style and translation values', () => {
  @DefinitionExtends()
  class Frame {
    @StyleValue() frameStyle!: string;
    @TranslationValue() title!: string;

    get className(): string {
      return 'Frame';
    }
  }

  @DefinitionExtends('Frame')
  class Window extends Frame {
    @StyleValue() style!: string;
    @TranslationValue() text!: string;

    override get className(): string {
      return 'Window';
    }
  }

  it('finds the styles of the ancestors too, but only the translations of the named classes', () => {
    expect(new Window().className).toBe('Window');
    expect(StyleValueManager.getStylePropertiesForClassWithExtension('Window')).toEqual([
      'style',
      'frameStyle',
    ]);
    // The title of Frame is missing here although Window extends it; the caller has to name Frame
    // too, and the result follows the order of the names.
    expect(TranslationValueManager.getTranslationProperties(['Window'])).toEqual(['text']);
    expect(TranslationValueManager.getTranslationProperties(['Window', 'Frame'])).toEqual([
      'text',
      'title',
    ]);
  });
});
