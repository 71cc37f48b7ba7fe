/*
 * Lists the flows that touch the page on screen, with their variables and the uses of each, and
 * lets the designer add, change and remove them. EditedFlowsService supplies the flows to display,
 * and edits go back as whole new lists through the edited part of a flow instead of changing the
 * displayed arrays. A change or click anywhere inside the component then looks for failing links
 * again. Which variables are unfolded and which new names are being typed is kept only in this
 * component.
 */
import { ChangeDetectionStrategy, Component, inject, ViewEncapsulation } from '@angular/core';
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { DialogFlowValueComponent } from '#lib/config-forms/designer/dialogs/dialog-flow-value.component';
import type { ShownValue } from '#lib/config-forms/designer/dialogs/dialog-flow-value.component';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { code, itemsOf } from '#lib/config-forms/designer/form/form-definition';
import { FormItemsComponent } from '#lib/config-forms/designer/form/form-items.component';
import { EditedSettingsService } from '#lib/config-forms/designer/workspace/settings/edited-settings.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { TransitionManagerService } from '#lib/dynamic/navigation/transition-manager.service';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { concerns, createEntry } from './displayed-flow';
import type { DisplayedFlow, FlowProperty, FlowPropertyEntry, FlowUse } from './displayed-flow';
import { EditedFlowsService } from './edited-flows.service';
import { findFailingLinks } from './failing-links';
import { entryItems, groupItems } from './flow-entry-items';

/** Shows which values travel to the page on screen and away from it, by the variables of each flow. */
@Component({
  selector: 'app-page-flow-cmp',
  imports: [FormItemsComponent, RemoveButtonComponent],
  templateUrl: './page-flow.component.html',
  styleUrl: './page-flow.component.css',
  host: { '(change)': 'check()', '(click)': 'check()' },
  // Form items draw the fields.
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageFlowComponent {
  protected readonly nameItems = itemsOf<FlowProperty>([code('flowValue', 'Nom', { isOwn: true })]);
  protected readonly entryItems = entryItems;
  protected readonly groupItems = groupItems;
  /**
   * Holds the keys built by keyOf, not the property objects, so a variable stays unfolded when its
   * object is replaced after an edit.
   */
  protected readonly opened = new Set<string>();
  /** What is typed for a new property, by flow. */
  protected readonly newNames: Partial<Record<string, string>> = {};
  protected faults: string[] = [];

  protected readonly edited = inject(EditedFlowsService);
  protected readonly settings = inject(EditedSettingsService);
  private readonly transitionManager = inject(TransitionManagerService);
  private readonly overlays = inject(OverlayService);

  constructor() {
    // The refresh has to come first, since check reads the flows from the same service.
    this.edited.refresh();
    this.check();
  }

  protected get route(): string {
    return StaticConfig.currentState.value.currentRoute;
  }

  /** Those of the page, and those with changes that wait. */
  protected get displayedflows(): DisplayedFlow[] {
    // A flow with waiting changes stays listed even if none of its groups concerns this page any
    // more; otherwise an edit to its pages could make it vanish before it is saved.
    return this.edited.displayedflows.filter(
      (flow) =>
        flow.groups.some((group) => concerns(group, this.route)) ||
        this.partOf(flow).changeCount > 0,
    );
  }

  /** Runs after each edit: a project has many flows, and the page is checked at every key. */
  protected check(): void {
    this.faults = findFailingLinks(this.edited.flows);
  }

  protected partOf(flow: DisplayedFlow): EditedPart {
    return this.edited.part.part(flow);
  }

  protected describe({ entries }: FlowProperty): string {
    // Gives a summary such as "write a, b · read c" for a write on pages a and b and a read on
    // page c.
    return entries.map(({ type, pages }) => `${type} ${pages.join(', ')}`).join(' · ');
  }

  protected toggle(flow: DisplayedFlow, { name }: FlowProperty): void {
    const key = keyOf(flow, name);
    // Set.delete tells whether the key was there, so one call both closes an open variable and
    // detects a closed one.
    if (!this.opened.delete(key)) {
      this.opened.add(key);
    }
  }

  protected isOpen(flow: DisplayedFlow, { name }: FlowProperty): boolean {
    return this.opened.has(keyOf(flow, name));
  }

  protected addProperty(flow: DisplayedFlow): void {
    // A name that is missing or made of spaces only ends here, and what was typed stays.
    const name = this.newNames[flow.name]?.trim();
    if (!name) {
      return;
    }
    if (!flow.properties.some((property) => property.name === name)) {
      // A new variable starts with its name as its flowValue and without uses; addVariable brings
      // those later.
      this.writeProperties(flow, [...flow.properties, { name, flowValue: name, entries: [] }]);
    }
    // One that is there already is shown.
    this.opened.add(keyOf(flow, name));
    delete this.newNames[flow.name];
  }

  protected deleteProperty(flow: DisplayedFlow, property: FlowProperty): void {
    // Compares by identity, so the property must be the very object in the list of this flow; an
    // equal copy would remove nothing.
    this.writeProperties(
      flow,
      flow.properties.filter((each) => each !== property),
    );
  }

  protected addVariable(flow: DisplayedFlow, property: FlowProperty, type: string): void {
    // The cast checks nothing: the caller must pass read, write or delete.
    const entry = createEntry(type as FlowUse, flow);
    this.writeEntries(flow, property, [...property.entries, entry]);
  }

  protected deletePropertyElement(
    flow: DisplayedFlow,
    property: FlowProperty,
    entry: FlowPropertyEntry,
  ): void {
    this.writeEntries(
      flow,
      property,
      property.entries.filter((each) => each !== entry),
    );
  }

  protected openModal(flow: DisplayedFlow, property: FlowProperty, entry: FlowPropertyEntry): void {
    // The dialog receives an Observable and not a plain value, because a stored variable is
    // fetched through one.
    const currentValue = this.getReadVariableValue(flow, property, entry);
    this.overlays.open<ShownValue>(DialogFlowValueComponent, {
      data: { title: `${flow.name} - ${property.name}`, currentValue },
      label: property.name,
      width: '750px',
    });
  }

  private getReadVariableValue(
    flow: DisplayedFlow,
    { name }: FlowProperty,
    { group, flowType }: FlowPropertyEntry,
  ): Observable<unknown> {
    // Only a group that is already stored can have a value to show. A storedVariable is looked up
    // by flow and variable name, a constantValue yields the name of the property itself, and
    // everything else yields null. When the service returns nothing for the variable, null stands
    // in, so the dialog gets an Observable in each case.
    if (group.stored && flowType === 'storedVariable') {
      return this.transitionManager.getStoredVariable(flow.name, name) ?? of(null);
    }
    return of(group.stored && flowType === 'constantValue' ? name : null);
  }

  private writeProperties(flow: DisplayedFlow, properties: readonly FlowProperty[]): void {
    this.partOf(flow).write('properties', properties);
  }

  private writeEntries(
    flow: DisplayedFlow,
    property: FlowProperty,
    entries: readonly FlowPropertyEntry[],
  ): void {
    // The property is a part nested in that of its flow, so only its uses are written, not the
    // whole list of properties.
    this.partOf(flow).part(property).write('entries', entries);
  }
}

function keyOf(flow: DisplayedFlow, name: string): string {
  // The line break keeps the two names apart: flow "a" with "bc" and flow "ab" with "c" would
  // otherwise share the key "abc".
  return `${flow.name}\n${name}`;
}
