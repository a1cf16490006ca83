import { transcriptCardSchema } from '../../../card-formats/transcriptCardSchema.ts';
import type { Client } from '../../client/client.ts';
import { createLinkOpener } from '../../client/links/linkOpener.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { createEntrypointErrorReporter } from '../../platform/faultReports.ts';
import { createNavigationApp, type NavigationApp } from '../../platform/navigation/createNavigationApp.ts';

const declarations = import.meta.glob(
  ['../../*/views/**/{entrypoint.ts,loading.tsx,error.tsx}', '../../*/cards/*/*/card.ts'],
  { eager: true },
);
const loadedOnUse = import.meta.glob(['../../*/views/**/{view,layout}.tsx', '../../*/cards/*/*/view.tsx']);

/** Every view and transcript card that the features declare, found by name. */
export function createWindowNavigation(client: Client): NavigationApp {
  const modules = Object.entries({ ...declarations, ...loadedOnUse }).map(([path, module]) => ({
    path,
    module,
  }));
  const app: NavigationApp = createNavigationApp(modules, {
    navigation: { deps: client, onEntrypointError: (event) => reportError?.(event) },
    links: { openExternal: createLinkOpener(client.desktop) },
    clock: client.clock,
    transcriptCardSchema,
    tracing: {
      async loadSession() {
        const { composeSessionRenderTracing } = await import('../../platform/render-trace/session.ts');
        const session = composeSessionRenderTracing({
          store: app.runtime.store,
          clock: client.clock,
          connect: globalThis.tamb.traces.connect,
          selection: {
            read: () => `${client.selection.readCurrentAgentId()} ${client.selection.readCurrentSessionId()}`,
            subscribe: client.selection.snapshots.subscribe,
          },
        });
        if (session) client.desktop.measureCalls(session.measures);
        return session;
      },
    },
  });
  const reportError = createEntrypointErrorReporter(window, app.catalog);
  // Views that need an account must not wait for the next one behind the sign-in page.
  client.auth.snapshots.subscribe(() => app.runtime.actions.closeUnavailable());
  // The next account has no use for where the last one has been, nor any right to know.
  client.accountSlot.subscribe(() => app.runtime.actions.forgetOthers());
  reportOutcome('navigation', app.runtime.actions.restore(null));
  return app;
}
