import { globSync, readFileSync } from 'node:fs';
import { basename, join, relative } from 'node:path';
import type { Plugin } from 'vite';
import { COMPONENT_NAMES_FILE } from '../../src/contracts/host/renderTrace.ts';
import { root } from './root.ts';

const renderer = join(root, 'src/renderer');
/** Views, and the parts of window and chat that bear their file's name. */
const TRACED = ['**/view.tsx', '{shell,chat}/**/*.tsx'];

/**
 * Numbers the components that traces tell apart: their names don't survive the build, and say too much to be sent with
 * a trace. The list of names stays beside the pages.
 */
export function componentIds(): Plugin {
  const names = namesOfComponents();
  const ids = new Map(names.map((name, id) => [name, id]));
  return {
    name: 'component-ids',
    enforce: 'pre',
    transform: {
      filter: { id: /\/src\/renderer\/.*\.tsx$/ },
      handler(code, id) {
        const file = id.replace(/\?.*$/, '');
        const stamps = componentsIn(file, code).flatMap((component) => {
          const traceId = ids.get(nameOf(file, component));
          return traceId === undefined ? [] : `\n${component}.traceId = ${traceId};`;
        });
        return stamps.length > 0 ? { code: code + stamps.join(''), map: null } : null;
      },
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: COMPONENT_NAMES_FILE, source: JSON.stringify(names) });
    },
  };
}

const namesOfComponents = () =>
  globSync(TRACED, { cwd: renderer })
    .filter((file) => !/\.(test|gallery)\.tsx$/.test(file))
    .map((file) => join(renderer, file))
    .flatMap((file) =>
      componentsIn(file, readFileSync(file, 'utf8')).map((component) => nameOf(file, component)),
    )
    .sort();

const nameOf = (file: string, component: string) => `${relative(renderer, file)} ${component}`;

/** Functions that are exported where they are declared. What another function makes of one has no number. */
const componentsIn = (file: string, code: string): string[] =>
  Array.from(code.matchAll(/^export (?:default )?function ([A-Z]\w*)/gm), ([, name = '']) => name).filter(
    (name) => basename(file) === 'view.tsx' || basename(file) === `${name}.tsx`,
  );
