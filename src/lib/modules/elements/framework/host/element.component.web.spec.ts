/*
 * Checks how a condition acts while a designer is at work: the element shows even if its condition
 * says no, and the designer is told of those that only phones would hide. Both the designer and
 * the page helper are shared, and each test shows a label of its own.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { TestDesigner } from '#lib/elements/framework/testing/test-designer';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

describe('in the designer, an element', () => {
  const designer = new TestDesigner();
  const page = useTestPage(designer);

  it('shows whatever its condition says, until the page is a simulator again', () => {
    const configParameters = TestBed.inject(ConfigParametersService);
    page.show('Label', { text: 'greeting', dynamicCondition: 'false' });
    configParameters.setConfig();
    page.check();
    expect(page.text).toBe('Hello');
    configParameters.setSimulator();
    page.check();
    expect(page.text).toBe('');
  });

  // The values "Roof" and 3 count as true on the web, but a phone takes only true or 'true', so
  // they are noted as missing. 0 hides the element on both, which is no difference to report.
  it.each([
    { dynamicCondition: '"Roof"', isMissing: true },
    { dynamicCondition: '3', isMissing: true },
    { dynamicCondition: '"true"', isMissing: false },
    { dynamicCondition: 'true', isMissing: false },
    { dynamicCondition: '0', isMissing: false },
    { dynamicCondition: null, isMissing: false },
  ])('with the condition $dynamicCondition is missing on phones only: $isMissing', (values) => {
    const { isMissing, dynamicCondition } = values;
    // One set serves all cases, so an entry of an earlier case would count here.
    designer.missing.clear();
    page.show('Label', { text: 'greeting', dynamicCondition });
    expect(designer.missing.size > 0).toBe(isMissing);
  });

  it('of a template shows without asking, and an expression as it stands', () => {
    const values = { dynamicCondition: 'false', evalText: 'pageData.document.name' };
    page.show('Label', values, { configTemplate: true });
    expect(page.text).toBe('pageData.document.name');
  });
});
