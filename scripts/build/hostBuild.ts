import { createHash } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { InlineConfig, Plugin, Rollup } from 'vite';
import { messages } from './messages.ts';
import { plainCode } from './plainCode.ts';
import { buildFolder, type BuildOptions, bundlerChecks, root } from './root.ts';
import { scriptImports } from './scriptImports.ts';

/** Where the host's bundles lie, and the child processes' beside them. */
export const hostFolder = join(buildFolder, 'host');

/** A file of its own, so that it can be loaded before the stage may begin. */
const APP_STAGE = 'app-stage';

/** Unbundled, these are some two hundred files that each process keeps in memory and mostly never uses. */
const BUNDLED_PACKAGES =
  /^(@bufbuild\/protobuf|@connectrpc\/connect|@connectrpc\/connect-web|@sentry\/(core|conventions)|jose)(\/|$)/;
const isPackage = (name: string) => /^(?!messages:|translations:|languages:)[^./\0]/.test(name);

const source = (path: string) => join(root, 'src', path);

/** As one file, the schema would keep the host from its browser for longer than everything else that it loads. */
const schemaInFamilies: Rollup.OutputOptions['codeSplitting'] = {
  // Otherwise each family would include those that it refers to, and a process that uses one would load them all.
  includeDependenciesRecursively: false,
  groups: [
    { test: /@bufbuild\/protobuf/, name: 'schema-runtime', priority: 1 },
    { test: /_pb\.js$/, name: (id) => `schema-${basename(id, '_pb.js')}` },
  ],
};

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
    plugins: [messages({ isForPages: false }), scriptImports(), commonJsFolder(outDir)],
    ssr: { noExternal: BUNDLED_PACKAGES },
    build: {
      ssr: true,
      target: 'node26',
      outDir,
      emptyOutDir: true,
      minify: false,
      sourcemap: !options.isPackaged,
      rollupOptions: {
        checks: bundlerChecks,
        input: {
          boot: source('boot/main.ts'),
          'browser-start': source('main-core/browserStart.ts'),
          'main-core': source('main-core/main.ts'),
          'main-app': source('main-app/main.ts'),
          [APP_STAGE]: source('main-app/appStage.ts'),
          'node-agent-coordinator': source('node-agent-coordinator/main.ts'),
          'local-exec-daemon': source('local-exec-daemon/main.ts'),
          'messages-worker': source('local-exec-daemon/messages/worker.ts'),
          'sandbox-helper': source('local-exec-daemon/sandbox-helper/main.ts'),
        },
        external: (name) => isPackage(name) && !BUNDLED_PACKAGES.test(name),
        output: {
          ...plainCode,
          format: 'cjs',
          // Node's loader for ES modules costs a start more than the packages that it would load.
          dynamicImportInCjs: false,
          entryFileNames: '[name].js',
          chunkFileNames: 'shared/[name]-[hash].js',
          codeSplitting: schemaInFamilies,
        },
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
      writeFileSync(join(folder, 'ahead.json'), JSON.stringify(filesAhead(bundle)));
      writeFileSync(join(folder, 'build-id'), hash.digest('hex').slice(0, 16));
    },
  };
}

/** What the loader can load while the browser starts: all of the second stage, which only begins with its entry. */
function filesAhead(bundle: Rollup.OutputBundle): string[] {
  const stage = bundle[`${APP_STAGE}.js`];
  const needed = stage?.type === 'chunk' ? stage.imports : [];
  return [...needed, `${APP_STAGE}.js`].map((name) => (name in bundle ? `./${name}` : name));
}
