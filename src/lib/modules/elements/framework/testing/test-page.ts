/*
 * Renders single elements in a small container component, so that tests can drive them and read
 * the screen. `useTestPage` prepares the test bed before each test and returns a `TestPage`; its
 * `show` decodes a configuration, creates the container and runs the first check. After that,
 * `set` changes the inputs, `check` lets the screen follow and `leave` destroys it. Everything but
 * `show` works on the fixture or element that `show` stored, so it has to come first.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { ElementModule } from '#lib/base/element.module';
import type { PageData } from '#lib/config-forms/definitions/context';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { PageDesigner } from '#lib/elements/framework/page-designer';
import type { Place } from '#lib/elements/framework/place';
import { ElementComponent } from '#lib/elements/framework/host/element.component';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { BUILD_PLATFORM } from '#variant/elements/framework/testing/build-platform';

/** What the container of an element hands over. */
interface Inputs extends Partial<Place> {
  /**
   * Left out, the element shown so far stays.
   */
  elementDefinition?: ElementDefinitionAbstract;
}

/**
 * Tests write to the fields of the container directly, which signals nothing to Angular. Eager
 * checking makes each `detectChanges` read them again.
 */
@Component({
  imports: [ElementComponent],
  template: `<app-element [elementDefinition]="elementDefinition" [place]="place" />`,
  changeDetection: ChangeDetectionStrategy.Eager,
})
class ContainerComponent {
  elementDefinition!: ElementDefinitionAbstract;
  place!: Place;
}

/** Shows elements as the page of the build under test does. */
export class TestPage {
  /**
   * Used unless a test hands over page data of its own, which `show` spreads after it.
   */
  static readonly pageData: PageData = { currentRoute: 'home', entryData: {}, flowData: {} };

  element!: HTMLElement;
  private fixture!: ComponentFixture<ContainerComponent>;

  /** Shows an element of a configuration. */
  show<Definition = unknown>(
    name: string,
    values: Record<string, unknown> = {},
    place: Partial<Place> = {},
  ): Definition {
    // The id is the name with "-1", such as "Form-1", unless `values` brings another.
    const elementDefinition = StaticDecoder.configDecodeRec<ElementDefinitionAbstract>(
      { class: name, object: { id: `${name}-1`, ...values } },
      false,
    );
    this.fixture = TestBed.createComponent(ContainerComponent);
    this.element = this.fixture.nativeElement.querySelector('app-element');
    // Runs the first check too, so the element is already rendered when `show` returns.
    this.set({ elementDefinition, pageData: TestPage.pageData, ...place });
    return elementDefinition as Definition;
  }

  /** Changes what the container hands over. */
  set({ elementDefinition, ...place }: Inputs): void {
    const container = this.fixture.componentInstance;
    container.elementDefinition = elementDefinition ?? container.elementDefinition;
    // Parts of the place that are not named keep their values. The object is a new one, because
    // Angular passes an input on only when its reference changes.
    container.place = { ...container.place, ...place };
    this.check();
  }

  /** Lets the screen follow. */
  check(): void {
    this.fixture.detectChanges();
  }

  leave(): void {
    this.fixture.destroy();
  }

  /** What a user reads. */
  get text(): string {
    // Line breaks and indentation of the templates shrink to single spaces, so tests can compare
    // plain sentences.
    return this.element.textContent.replace(/\s+/g, ' ').trim();
  }

  /** The labels in a part of the page. */
  getLabels(part: HTMLElement = this.element): string[] {
    return [...part.querySelectorAll('app-label-cmp')].map((label) => label.textContent.trim());
  }

  find<Found extends HTMLElement = HTMLElement>(selector: string): Found {
    const found = this.element.querySelector<Found>(selector);
    // Fails here with the selector in the message, instead of later on a null.
    if (!found) {
      throw new Error(`${selector} is not on the page`);
    }
    return found;
  }

  findAll(selector: string): HTMLElement[] {
    // Copied into an array in document order, so that tests can use `map` and the like.
    return [...this.element.querySelectorAll<HTMLElement>(selector)];
  }
}

/** So that elements show in the turn in which a test asks for them. */
export async function loadAllKinds(): Promise<void> {
  // Some declarations may be empty, hence the `?.`.
  await Promise.all(StaticDecoder.elementDeclarations.map((kind) => kind?.component.load()));
}

/** A page for each test of the surrounding `describe` or file. */
export function useTestPage(designer: PageDesigner | null = null): TestPage {
  // Registers a hook, so it has to be called while tests are being collected, not inside one.
  beforeEach(async () => {
    Config.PLATFORM_TARGET = BUILD_PLATFORM;
    // Has to precede every `inject`: the first one creates the injector, after which the module
    // can no longer be configured.
    TestBed.configureTestingModule({
      imports: [ElementModule],
      providers: [
        provideChecks(),
        provideTranslateService({ lang: 'en' }),
        { provide: PageDesigner, useValue: designer },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', { greeting: 'Hello' });
    TestBed.inject(ConfigParametersService).setSimulator();
    await loadAllKinds();
    // The test bed makes a new service for each test, so the static accessor is given the current
    // one each time.
    StaticServiceAccessor.setService('evalService', TestBed.inject(EvalService));
    vi.spyOn(TestBed.inject(ConfigLocalStorageService), 'getLoadingCodeMode').mockReturnValue(
      'localLazyLoad',
    );
  });
  // One object serves all tests of the block; each `show` replaces its fixture and element.
  return new TestPage();
}
