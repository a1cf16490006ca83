import { join, posix, relative, sep } from 'node:path';
import {
  pageFoundation,
  pageProcesses,
  rendererLayers,
  runtimeStarters,
  runtimeUsers,
  sharedLayers,
} from './layers.ts';
import { findNodeImport, isNodeModule } from './nodeReach.ts';

const root = join(import.meta.dirname, '../../src');
const levelIn = (layers: readonly (readonly string[])[], name: string | undefined) =>
  layers.findIndex((names) => name !== undefined && names.includes(name));

/** Says why a file may not import another, or null when it may. Paths are relative to `src`. */
export function refusalOf(from: string, to: string): string | null {
  const [fromProcess = '', fromArea] = from.split('/');
  const [toProcess = '', toArea] = to.split('/');
  const isTest = /\.test\.tsx?$/.test(from) || from.includes('/testing/');
  const isContract = toArea === 'contract';

  if (to.startsWith('foundation/durable/') && pageProcesses.includes(fromProcess))
    return 'pages can’t access files';
  if (
    to.startsWith(pageFoundation) &&
    !from.startsWith(pageFoundation) &&
    !pageProcesses.includes(fromProcess)
  )
    return 'only pages have a DOM';
  if (fromProcess === toProcess) {
    if (fromProcess === 'desktop-runtime' && fromArea === 'contract' && !isContract)
      return 'a contract can’t import what implements it';
    return fromProcess === 'renderer' ? rendererRefusal(from, fromArea, to, toArea) : null;
  }

  const toShared = levelIn(sharedLayers, toProcess);
  const fromShared = levelIn(sharedLayers, fromProcess);
  if (toShared >= 0) {
    const isBelow = fromShared < 0 || toShared < fromShared;
    return isBelow ? null : `${toProcess} is not below ${fromProcess}`;
  }
  if (isTest && (to.startsWith('desktop-runtime/double/') || toProcess === 'local-cloud')) return null;
  if (fromShared >= 0) return `every process uses ${fromProcess}, so it can’t import one`;
  if (isContract && toProcess === 'desktop-runtime' && runtimeUsers.includes(fromProcess)) return null;
  if (fromProcess === 'main-app' && toProcess === 'main-core') return null;
  if (runtimeStarters.includes(from) && toProcess === 'desktop-runtime') return null;
  return 'no process imports another, so what both need goes into contracts/ or foundation/';
}

function rendererRefusal(from: string, fromArea: string | undefined, to: string, toArea: string | undefined) {
  if (fromArea === toArea) return null;
  if (fromArea === 'commerce-kit') {
    const isShown = from.endsWith('.gallery.tsx') && to.startsWith('renderer/platform/gallery/');
    const isWalletType = to === 'renderer/client/credits/prepaid.ts';
    return isShown || isWalletType ? null : 'commerce-kit can’t import other folders of renderer/';
  }
  if (toArea === 'commerce-kit')
    return fromArea === 'billing' || fromArea === 'windows'
      ? null
      : 'only billing and windows may import commerce-kit';
  const fromLevel = levelIn(rendererLayers, fromArea);
  const toLevel = levelIn(rendererLayers, toArea);
  if (fromLevel < 0) return `${from} is in no layer; add its folder to scripts/lint/layers.ts`;
  if (toLevel < 0) return `${to} is in no layer; add its folder to scripts/lint/layers.ts`;
  return toLevel < fromLevel ? null : `${toArea} is not below ${fromArea}`;
}

interface SourceNode {
  value?: unknown;
}
interface ImportNode {
  source?: SourceNode | null;
  importKind?: 'type' | 'value';
}
interface RuleContext {
  filename: string;
  report(problem: { node: ImportNode; message: string }): void;
}

const imports = {
  create(context: RuleContext) {
    const from = relative(root, context.filename).split(sep).join('/');
    if (from.startsWith('..')) return {};
    const check = (node: ImportNode) => {
      const source = node.source?.value;
      if (typeof source !== 'string') return;
      const refusal = importRefusal(from, source, { isTypeOnly: node.importKind === 'type' });
      if (refusal)
        context.report({
          node,
          message: `"${source}" can't be imported here: ${refusal}. See "What may import what" in ARCHITECTURE.md.`,
        });
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      TSImportType: check,
    };
  },
};

/** The same for an import as it is written in a file, which may also name a package. */
export function importRefusal(from: string, source: string, { isTypeOnly = false } = {}): string | null {
  const isPageFile = pageProcesses.includes(from.split('/')[0] ?? '') && !/\.test\.tsx?$/.test(from);
  if (!source.startsWith('.'))
    return isPageFile && isNodeModule(source) ? 'pages have no Node, so call a host method instead' : null;
  // A script imported as text runs elsewhere, so no arrow counts for it.
  if (source.endsWith('?script')) return null;
  const to = posix.join(posix.dirname(from), source);
  if (to.startsWith('..')) return 'it lies outside src/';
  return refusalOf(from, to) ?? (isPageFile && !isTypeOnly ? hiddenNodeRefusal(to) : null);
}

/**
 * A page's own files are each checked for their own imports. Shared files may use Node, but then no page may import
 * them.
 */
function hiddenNodeRefusal(to: string): string | null {
  const found = levelIn(sharedLayers, to.split('/')[0]) >= 0 && findNodeImport(join(root, to));
  return found ? `pages have no Node, and ${relative(root, found.file)} imports "${found.source}"` : null;
}

export default { meta: { name: 'arrows' }, rules: { imports } };
