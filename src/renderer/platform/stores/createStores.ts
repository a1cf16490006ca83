import { type Cell, isCell, UNNAMED } from '../../../foundation/resources/cell.ts';
import {
  registerForInspection,
  releaseDevToolsRegistration,
} from '../../../foundation/resources/inspection.ts';
import type { StoreMeasures } from '../../../foundation/resources/storeMeasures.ts';
import { orderStoreDeclarations, StoreDeclarationError } from './declarationOrder.ts';
import { StoreFamilyView } from './storeFamilyView.ts';

/** How a store is made, and which others it needs. `Deps` are those stores by their names. */
export interface StoreDeclaration<Store extends object, Ports = unknown, Deps extends object = object> {
  name: string;
  dependencies?: readonly (keyof Deps & string)[];
  create(given: { name: string; deps: Deps; ports: Ports }): Store;
}

interface AnyDeclaration<Ports> {
  name: string;
  dependencies?: readonly string[];
  create(given: { name: string; deps: never; ports: Ports }): object;
}

export interface Stores {
  get<Store extends object>(declaration: StoreDeclaration<Store, never, never>): Store;
  dispose(): void;
}

const declarationSites = new WeakMap<object, string>();

/** Declares a store, and remembers where, for developer tools. */
export function declareStore<Store extends object, Ports = unknown, Deps extends object = object>(
  declaration: StoreDeclaration<Store, Ports, Deps>,
): StoreDeclaration<Store, Ports, Deps> {
  declarationSites.set(declaration, new Error(declaration.name).stack ?? '');
  return declaration;
}

export function createStores<Ports>(
  declarations: readonly AnyDeclaration<NoInfer<Ports>>[],
  ports: Ports,
  { measures }: { measures?: StoreMeasures } = {},
): Stores {
  const built = new Map<string, object>();
  const cells = new Set<Cell<unknown>>();
  const releaseRegistrations = () => {
    for (const owner of [...built.values(), ...cells]) releaseDevToolsRegistration(owner);
  };
  const disposers = [releaseRegistrations];

  const adopt = (cell: Cell<unknown>) => {
    if (cells.has(cell)) return;
    cells.add(cell);
    if (measures) {
      cell.measureWith(measures);
      familyIn(cell)?.measureWith(measures);
    }
    disposers.push(() => familyIn(cell)?.dispose());
  };

  try {
    for (const declaration of orderStoreDeclarations(declarations)) {
      const { name, dependencies = [] } = declaration;
      const deps = Object.fromEntries(dependencies.map((needed) => [needed, built.get(needed)]));
      const store = declaration.create({ name, deps: deps as never, ports });
      built.set(name, store);
      if (isDisposable(store)) disposers.push(() => store.dispose());
      const ownName = ownNameOf(store);
      if (ownName !== null && ownName !== name)
        throw new StoreDeclarationError(`store "${name}" created a store named "${ownName}"`);
      for (const cell of cellsOf(store)) adopt(cell);
    }
  } catch (cause) {
    const failures = disposeAll(disposers);
    if (failures.length === 0) throw cause;
    const message = `store construction failed, and ${failures.length} built stores failed to dispose`;
    throw new AggregateError([cause, ...failures], message, { cause });
  }

  const stores: Stores = {
    get<Store extends object>({ name }: { name: string }) {
      const store = built.get(name);
      if (!store) throw new StoreDeclarationError(`no store is declared with the name "${name}"`);
      return store as Store;
    },
    dispose() {
      releaseDevToolsRegistration(stores);
      const failures = disposeAll(disposers);
      if (failures.length > 0)
        throw new AggregateError(failures, `${failures.length} stores failed to dispose`);
    },
  };
  const declaredAt = (declaration: object) => declarationSites.get(declaration) ?? null;
  registerForInspection(stores, { kind: 'stores', declarations, stores, declaredAt });
  return stores;
}

/** What a store shows of itself: cells, and what has its cell in `snapshots`, such as resources and families. */
function cellsOf(store: object): Cell<unknown>[] {
  return [store, ...Object.values(store)].map(cellOf).filter((cell) => cell !== null);
}

function cellOf(value: unknown): Cell<unknown> | null {
  if (isCell(value)) return value;
  const snapshots = typeof value === 'object' && value !== null && 'snapshots' in value && value.snapshots;
  return isCell(snapshots) ? snapshots : null;
}

function ownNameOf(store: object): string | null {
  const name = cellOf(store)?.name;
  return name === undefined || name === UNNAMED ? null : name;
}

function familyIn(cell: Cell<unknown>) {
  const value = cell.get();
  return value instanceof StoreFamilyView ? value.table : null;
}

const isDisposable = (store: object): store is { dispose(): void } =>
  'dispose' in store && typeof store.dispose === 'function';

/** Dependents go before what they need. All go, whatever fails. */
function disposeAll(disposers: (() => void)[]): unknown[] {
  const failures: unknown[] = [];
  for (const dispose of disposers.splice(0).reverse()) {
    try {
      dispose();
    } catch (error) {
      failures.push(error);
    }
  }
  return failures;
}
