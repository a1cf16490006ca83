import { join } from 'node:path';
import type { InlineConfig } from 'vite';
import { appIcon } from './appIcon.ts';
import { componentIds } from './componentIds.ts';
import { loadAlong } from './loadAlong.ts';
import { messages } from './messages.ts';
import { pdfReaderFiles } from './pdfReaderFiles.ts';
import { plainCode } from './plainCode.ts';
import { buildFolder, type BuildOptions, bundlerChecks, root } from './root.ts';
import { scriptImports } from './scriptImports.ts';
import { startChunks } from './startChunks.ts';
import { themeTokens } from './themeTokens.ts';
import { trayPictures } from './trayPictures.ts';
import { workerEntities } from './workerEntities.ts';

export const pagesFolder = join(buildFolder, 'pages');

const renderer = join(root, 'src/renderer');
const windows = join(renderer, 'windows');

/**
 * Libraries mark their files for servers, which a page isn't. A module that one file loads late may already be loaded
 * by another.
 */
const HARMLESS = ['MODULE_LEVEL_DIRECTIVE', 'INEFFECTIVE_DYNAMIC_IMPORT'];

/** The documents of the app's windows, one entry for each folder, with what they share split off. */
export function pagesBuild(options: BuildOptions): InlineConfig {
  return {
    root: windows,
    configFile: false,
    logLevel: 'warn',
    define: {
      IS_PACKAGED_BUILD: JSON.stringify(options.isPackaged),
      // React's profiling build would use this to log every component of every render: a fifth of the script time of a
      // streamed update.
      'console.timeStamp': 'undefined',
    },
    resolve: {
      // The ordinary build of React reports no timings.
      alias: { 'react-dom/client': 'react-dom/profiling' },
    },
    plugins: [
      themeTokens(),
      messages(),
      scriptImports(),
      componentIds(),
      appIcon(),
      trayPictures(),
      loadAlong('main/index.html'),
      pdfReaderFiles(),
    ],
    worker: {
      format: 'es',
      plugins: () => [workerEntities()],
      rolldownOptions: { checks: bundlerChecks, output: plainCode },
    },
    build: {
      target: 'chrome130',
      outDir: options.outDir ?? pagesFolder,
      emptyOutDir: true,
      minify: true,
      sourcemap: !options.isPackaged,
      manifest: true,
      modulePreload: { polyfill: false },
      // The pages come from this computer.
      chunkSizeWarningLimit: 2_000,
      rollupOptions: {
        checks: bundlerChecks,
        onLog: (level, log, print) => !HARMLESS.includes(log.code ?? '') && print(level, log),
        input: {
          main: join(windows, 'main/index.html'),
          panel: join(windows, 'panel/index.html'),
          capture: join(windows, 'capture/index.html'),
          ...(options.isPackaged ? {} : { gallery: join(windows, 'gallery/index.html') }),
        },
        output: {
          ...plainCode,
          // The browser reads each file on a thread of its own, so several are ready sooner than one.
          codeSplitting: {
            groups: [
              { name: 'react', test: /node_modules\/(react|react-dom|scheduler)\// },
              { name: 'controls', test: /node_modules\/@(base-ui|floating-ui)\// },
              ...startChunks({
                first: [join(windows, 'main/main.ts')],
                // Parts of the window. As one file, they would be a megabyte that the page has to wait for.
                mascot: [join(renderer, 'platform/mascot/BotMascot.tsx')],
                roster: [join(renderer, 'client/roster/rosterModule.ts')],
                send: [join(renderer, 'client/send/sendModule.ts')],
                client: [join(renderer, 'client/root/createClient.ts')],
                window: [join(windows, 'main/openMainWindow.tsx')],
                shell: [join(renderer, 'shell/Shell.tsx')],
                // What fills in around a chat that is there already.
                around: [
                  join(renderer, 'shell/sidebar/threads/SidebarThreads.tsx'),
                  join(renderer, 'shell/sidebar/threads/TasksControl.tsx'),
                  join(renderer, 'tasks/HeaderThreads.tsx'),
                  join(renderer, 'bots/sharing/control/ShareControl.tsx'),
                  join(renderer, 'bots/sharing/control/BotShareStateLine.tsx'),
                  join(renderer, 'chat/cards/cart/CartButton.tsx'),
                ],
                // This one has most of what the others share.
                requests: [join(renderer, 'agent-requests/cards/send-message/email-draft/view.tsx')],
                palette: [join(renderer, 'shell/palette/CommandPalette.tsx')],
                pane: [
                  join(renderer, 'shell/info-pane/InfoPane.tsx'),
                  join(renderer, 'tasks/board/TasksView.tsx'),
                ],
                // The window prepares it as soon as the chat is there.
                marketplace: [join(renderer, 'connectors/views/overlay/marketplace/view.tsx')],
              }),
            ],
          },
        },
      },
    },
  };
}
