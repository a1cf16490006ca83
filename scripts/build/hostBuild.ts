import { createHash } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { builtinModules } from 'node:module';
import { join } from 'node:path';
import type { InlineConfig, Plugin } from 'vite';
import { messages } from './messages.ts';
import { buildFolder, type BuildOptions, root } from './root.ts';
import { scriptImports } from './scriptImports.ts';

/** Where the host's bundles lie, and the child processes' beside them. */
export const hostFolder = join(buildFolder, 'host');

const source = (path: string) => join(root, 'src', path);

/**
 * All of Node's side comes from one build: what two entries import lands in a shared file that a process loads
 * once, so that classes and caches exist once.
 */
export function hostBuild(options: BuildOptions): InlineConfig {
  const outDir = options.outDir ?? hostFolder;
  return {
    root,
    configFile: false,
    logLevel: 'warn',
    define: { IS_PACKAGED_BUILD: JSON.stringify(options.isPackaged) },
    plugins: [messages(), scriptImports(), commonJsFolder(outDir)],
    build: {
      ssr: true,
      target: 'node26',
      outDir,
      emptyOutDir: true,
      minify: false,
      sourcemap: !options.isPackaged,
      rollupOptions: {
        input: {
          boot: source('boot/main.ts'),
          'main-core': source('main-core/main.ts'),
          'main-app': source('main-app/main.ts'),
          'node-agent-coordinator': source('node-agent-coordinator/main.ts'),
        },
        external: [/^node:/, ...builtinModules, /^(?!messages:)[^./\0]/],
        output: { format: 'cjs', entryFileNames: '[name].js', chunkFileNames: 'shared/[name]-[hash].js' },
      },
    },
  };
}

/** The project's package is of type "module", so the CommonJS folder needs to say that it isn't. */
function commonJsFolder(folder: string): Plugin {
  return {
    name: 'commonjs-folder',
    writeBundle(_options, bundle) {
      writeFileSync(join(folder, 'package.json'), '{"type":"commonjs"}');
      const hash = createHash('sha256');
      for (const name of Object.keys(bundle).sort()) {
        const file = bundle[name];
        if (file?.type === 'chunk') hash.update(file.code);
      }
      // The loader has time for these before the second stage may run.
      const stage = bundle['main-app.js'];
      const needs = stage?.type === 'chunk' ? stage.imports.map(specifierOf) : [];
      writeFileSync(join(folder, 'main-app.needs.json'), JSON.stringify(needs));
      writeFileSync(join(folder, 'build-id'), hash.digest('hex').slice(0, 16));
    },
  };
}

const specifierOf = (name: string) => (name.startsWith('shared/') ? `./${name}` : name);
