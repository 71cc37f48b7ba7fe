import { TestBed } from '@angular/core/testing';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { TestDesigner } from '#lib/elements/framework/testing/test-designer';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

describe('in the designer, an element', () => {
  const page = useTestPage(new TestDesigner());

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

  it('of a template shows without asking, and an expression as it stands', () => {
    const values = { dynamicCondition: 'false', evalText: 'pageData.document.name' };
    page.show('Label', values, { configTemplate: true });
    expect(page.text).toBe('pageData.document.name');
  });
});
