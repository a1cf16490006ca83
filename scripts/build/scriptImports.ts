import { dirname, resolve } from 'node:path';
import { build, type Plugin } from 'vite';
import { bundlerChecks } from './root.ts';

const suffix = '?script';

/** `import text from './x.ts?script'` gives the module with all it imports as one classic script. */
export function scriptImports(): Plugin {
  return {
    name: 'script-imports',
    enforce: 'pre',
    resolveId(source, importer) {
      if (source.endsWith(suffix) && importer) return resolve(dirname(importer), source);
      return null;
    },
    async load(id) {
      if (!id.endsWith(suffix)) return null;
      const entry = id.slice(0, -suffix.length);
      const result = await build({
        configFile: false,
        logLevel: 'warn',
        build: {
          write: false,
          // Libraries are too large to go into a frame as they are.
          minify: entry.includes('/runtimes/'),
          rollupOptions: { checks: bundlerChecks, input: entry, output: { format: 'iife' } },
        },
      });
      const output = Array.isArray(result) ? result[0] : result;
      if (!output || !('output' in output)) throw new Error(`Bundling ${entry} produced no script`);
      for (const file of output.output[0].moduleIds) if (!file.startsWith('\0')) this.addWatchFile(file);
      return `export default ${JSON.stringify(output.output[0].code)}`;
    },
  };
}
