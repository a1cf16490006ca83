import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

/**
 * A file as the bundler's glob finds it. Declarations, `loading` and `error` files come as their modules, `view` and
 * `layout` files as functions that load them.
 */
export interface DiscoveredModule {
  readonly path: string;
  readonly module: unknown;
}

export interface DeclarationFiles {
  /** By path without extension, in the order of the paths. */
  readonly byName: ReadonlyMap<string, DiscoveredModule>;
  readonly problems: readonly string[];
}

export const byCodeUnits = (one: string, other: string): number => (one < other ? -1 : Number(one > other));

/** Globs give paths relative to the file that asks. Their leading dots and slashes say nothing. */
const normalizePath = (path: string): string => path.replaceAll('\\', '/').replace(/^(?:\.{0,2}\/)+/, '');

export function readDeclarationFiles(modules: readonly DiscoveredModule[]): DeclarationFiles {
  const problems: string[] = [];
  const byName = new Map<string, DiscoveredModule>();
  const files = modules.map(({ path, module }) => ({ path: normalizePath(path), module }));
  for (const file of files.toSorted((one, other) => byCodeUnits(one.path, other.path))) {
    const name = file.path.replace(/\.[a-z]+$/, '');
    const first = byName.get(name);
    if (first) problems.push(`${first.path} and ${file.path} are the same file to the catalog`);
    else byName.set(name, file);
  }
  return { byName, problems };
}

export const defaultExportOf = (module: unknown): unknown =>
  isUnknownRecord(module) && Object.hasOwn(module, 'default') ? module.default : undefined;

export type LoadModule<Component> = () => Promise<{ default: Component }>;

/** A file that is loaded when it is first needed. */
export const lazySibling = <Component>(
  { byName }: DeclarationFiles,
  name: string,
): LoadModule<Component> | undefined => {
  const module = byName.get(name)?.module;
  return typeof module === 'function' ? (module as LoadModule<Component>) : undefined;
};

export interface FoundDeclaration<Declaration, Location> {
  readonly declaration: Declaration;
  readonly location: Location;
  readonly sourcePath: string;
  readonly folder: string;
}

interface DeclarationKind<Declaration, Location> {
  readonly factory: string;
  isMade(value: unknown): value is Declaration;
  locate(name: string): Location | null;
  problemsOf(location: Location, sourcePath: string): readonly string[];
}

/** The declarations of one kind that stand where they should and have their view. */
export function findDeclarations<Declaration extends object, Location>(
  files: DeclarationFiles,
  kind: DeclarationKind<Declaration, Location>,
  problems: string[],
): FoundDeclaration<Declaration, Location>[] {
  const firstPaths = new Map<Declaration, string>();
  const found: FoundDeclaration<Declaration, Location>[] = [];
  for (const [name, { path, module }] of files.byName) {
    const location = kind.locate(name);
    if (location === null) continue;
    const before = problems.length;
    const declaration = defaultExportOf(module);
    if (declaration === undefined) {
      problems.push(`${path} must default-export ${kind.factory}(...)`);
      continue;
    }
    if (!kind.isMade(declaration)) {
      problems.push(`${path} default export must be created with ${kind.factory}(...)`);
      continue;
    }
    const first = firstPaths.get(declaration);
    if (first) problems.push(`The same ${kind.factory} declaration is exported by ${first} and ${path}`);
    else firstPaths.set(declaration, path);
    problems.push(...kind.problemsOf(location, path));
    const folder = name.slice(0, name.lastIndexOf('/'));
    if (!lazySibling(files, `${folder}/view`))
      problems.push(`${path} is missing lazy sibling "${folder}/view"; add view`);
    if (problems.length === before) found.push({ declaration, location, sourcePath: path, folder });
  }
  return found;
}
