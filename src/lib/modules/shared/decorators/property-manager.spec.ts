/*
 * Checks how declared properties are found across a class and its ancestors: the order of the
 * walk, its depth limit, the order by kind, and that a kept answer never hides a newer
 * declaration. The registries are static maps that nothing empties between tests, so each test
 * registers names that no other one registers. Parent and Child are declared while the describe
 * body runs, which fills the registries before the tests start.
 */
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  SimpleProperty,
} from './decorators';
import { DefinitionExtendsManager } from './definition-extends-manager';
import { PropertyManager } from './property-manager';

/** Registers a class with a single parent for each name, the first one lowest. */
function registerChain(...classNames: string[]): void {
  // The last name gets an empty list, as the slice runs past the end: Left and LeftRoot give Left
  // the parent LeftRoot, and LeftRoot none. It still counts as registered, which matters for the
  // depth check.
  classNames.forEach((className, index) =>
    DefinitionExtendsManager.register(className, classNames.slice(index + 1, index + 2)),
  );
}

function chainOf(length: number, prefix: string): string[] {
  return Array.from({ length }, (_, index) => `${prefix}${index}`);
}

const walkError = (className: string): string =>
  `class ${className} not found.\n            This is probably because a defintion class that extends ` +
  `${className} as not method "public get className(): string"`;

describe('DefinitionExtendsManager', () => {
  it('lists each parent with its own ancestors before the next parent', () => {
    registerChain('Left', 'LeftRoot');
    registerChain('Right', 'RightRoot');
    DefinitionExtendsManager.register('Both', ['Left', 'Right']);
    expect(DefinitionExtendsManager.getParents('Both')).toEqual([
      'Left',
      'LeftRoot',
      'Right',
      'RightRoot',
    ]);
    expect(DefinitionExtendsManager.getParents('Unregistered')).toEqual([]);
  });

  // The walk starts at depth 10 and loses one with each generation. Nine9 is reached at depth 1
  // and passes. Ten10 is reached at depth 0 and fails, although it has no parents, because it is
  // registered; an unregistered name there would give an empty list.
  it('follows nine registered ancestors and fails at the tenth', () => {
    const nine = chainOf(10, 'Nine');
    const ten = chainOf(11, 'Ten');
    registerChain(...nine);
    registerChain(...ten);
    expect(DefinitionExtendsManager.getParents('Nine0')).toEqual(nine.slice(1));
    expect(() => DefinitionExtendsManager.getParents('Ten0')).toThrow(walkError('Ten10'));
  });

  it('fails for a class that is its own parent', () => {
    // The walk meets the same name at each depth from 10 down to 0, so the limit ends it with an
    // error instead of endless recursion.
    DefinitionExtendsManager.register('Loop', ['Loop']);
    expect(() => DefinitionExtendsManager.getParents('Loop')).toThrow(walkError('Loop'));
  });
});

describe('PropertyManager', () => {
  @DefinitionExtends()
  class Parent {
    @SimpleProperty(null) d!: string;

    get className(): string {
      return 'Parent';
    }
  }

  @DefinitionExtends('Parent')
  class Child extends Parent {
    /**
     * Declared in the reverse order of the expected names, so the test shows that the kind decides
     * within a class, not the place in the source. The simple d still comes last, because the
     * whole of Child precedes Parent.
     */
    @ConfigPieceProperty('multi', []) c!: Parent[];
    @InheritableProperty() b!: string;
    @SimpleProperty(1) a!: number;

    override get className(): string {
      return 'Child';
    }
  }

  const namesOf = (className: string): string[] =>
    PropertyManager.getPropertiesForClassWithExtension(className).map(({ name }) => name);

  it('gives the properties of a class by kind, then those of its ancestors', () => {
    expect(new Child().className).toBe('Child');
    expect(namesOf('Child')).toEqual(['a', 'b', 'c', 'd']);
    expect(PropertyManager.getPropertiesForClassWithExtension('Child', 'simple')).toEqual([
      { name: 'a', type: 'simple', defaultValue: 1 },
      { name: 'd', type: 'simple', defaultValue: null },
    ]);
    expect(PropertyManager.getInheritablePropertiesForClassWithExtension('Child')).toEqual(['b']);
    expect(PropertyManager.getConfigPiecePropertiesForClassWithExtension('Child')).toEqual(['c']);
  });

  it('sees declarations that come after a lookup', () => {
    DefinitionExtendsManager.register('Late', ['Parent']);
    expect(namesOf('Late')).toEqual(['d']);
    // A new property empties the kept answers at once. A new parent, as below, only raises a count
    // that the next lookup compares.
    PropertyManager.register('Late', { name: 'e', type: 'simple' });
    expect(namesOf('Late')).toEqual(['e', 'd']);
    // Replaces Parent by Child, which brings Parent along as its own ancestor, so d stays.
    DefinitionExtendsManager.register('Late', ['Child']);
    expect(namesOf('Late')).toEqual(['e', 'a', 'b', 'c', 'd']);
  });

  it('knows no property of an unknown class and refuses an empty name', () => {
    expect(namesOf('Unregistered')).toEqual([]);
    expect(() => namesOf('')).toThrow('className should be defined');
  });
});
