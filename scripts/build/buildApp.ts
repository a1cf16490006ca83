import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildOnce, lastBuilt } from './buildOnce.ts';
import { buildFolder, root } from './root.ts';
import { generateSchema } from './schema.ts';
import { stampOf } from './stamp.ts';
import { generateThemeTokens } from './themeTokens.ts';

/** The file that Node is given to start a build. */
export const appEntryOf = (build: string) => join(build, 'host/boot.js');

/** Gives the folder of a build of the sources as they are now; on an ordinary start it is there already. */
export async function buildApp({ isPackaged } = { isPackaged: false }): Promise<string> {
  const kind = isPackaged ? 'packaged' : 'app';
  const last = process.env.TAMB_LAST_BUILD === '1' && lastBuilt(kind);
  if (last) return last;
  generateSchema();
  // The tokens lie among the sources, so writing them later would outdate this build at once.
  generateThemeTokens();
  return buildOnce(
    kind,
    stampOf(['src', 'translations', 'scripts/build', 'scripts/translations', 'package-lock.json']),
    async (folder) => {
      console.log('Building…');
      // A start that needs no build shouldn't wait for the bundler to load.
      const [{ build }, { hostBuild }, { pagesBuild }] = await Promise.all([
        import('vite'),
        import('./hostBuild.ts'),
        import('./pagesBuild.ts'),
      ]);
      const { NODE_ENV } = process.env;
      // With any other value, the bundler takes React's development build, which runs each effect twice.
      process.env.NODE_ENV = 'production';
      await Promise.all([
        build(hostBuild({ isPackaged, outDir: join(folder, 'host') })),
        build(pagesBuild({ isPackaged, outDir: join(folder, 'pages') })),
      ]);
      // Later steps would inherit it.
      if (NODE_ENV === undefined) delete process.env.NODE_ENV;
      else process.env.NODE_ENV = NODE_ENV;
      // The app looks for its own description above what was built.
      copyFileSync(join(root, 'package.json'), join(buildFolder, 'package.json'));
    },
  );
}
