import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createEdgeBridge } from '../../foundation/edge/edgeBridge.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { appDocumentUrl } from '../../main-core/windows/appAddresses.ts';
import { createTrustedPages } from '../../main-core/windows/trustedPages.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { mainRpcEdge } from '../../contracts/host/mainEdge.ts';
import { ACCOUNT_CHANGED } from '../../contracts/host/persistedSlices.ts';
import { SHOWN_ACCOUNT } from '../../contracts/host/shownAccount.ts';
import { AccountChangedFailure } from '../accounts/backend/accountClients.ts';
import { createMainTasks } from '../mainTasks.ts';
import { createMainEdgeHandlers, type ServingArea } from './createMainEdgeHandlers.ts';
import { serveMainRpcEdge } from './serveMainRpcEdge.ts';

/** Adds the methods that a test doesn't call, since each has to be served. */
function withTheRest(areas: ServingArea[]): ServingArea[] {
  const known = new Set(areas.flatMap(({ handlers }) => handlers.flatMap(Object.keys)));
  const others = Object.keys(mainRpcEdge.methods).filter((method) => !known.has(method));
  return [...areas, { name: 'others', handlers: [Object.fromEntries(others.map((one) => [one, vi.fn()]))] }];
}

async function serve(areas: ServingArea[], signedIn: AuthStatus = { kind: 'logged-out' }) {
  const clock = createManualClock();
  const { runtime, page, settled } = createRuntimeDouble({ clock });
  const pages = createTrustedPages(runtime.channels);
  const mainTasks = createMainTasks(runtime.life, clock);
  serveMainRpcEdge({
    core: { runtime, pages },
    areas: withTheRest(areas),
    mainTasks,
    getAuthStatus: async () => signedIn,
  });
  const open = async ({ isAdmitted }: { isAdmitted: boolean }) => {
    const window = runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} });
    if (isAdmitted) pages.admit(window, { role: 'main' });
    await window.page.load(appDocumentUrl('main'));
    const clientOf = (frameUrl?: string, shownAccount?: string) => {
      const bridge = page(window.page).bridge(frameUrl);
      return createEdgeBridge(mainRpcEdge, {
        invoke: (channel, args) =>
          bridge.call(channel, { ...(args as object), [SHOWN_ACCOUNT]: shownAccount }),
        on: () => () => {},
      });
    };
    return { window, clientOf };
  };
  return { clock, runtime, settled, open };
}

test('only the app’s own documents reach the handlers', async () => {
  const isWindowShown = vi.fn(async () => true);
  const { open } = await serve([{ name: 'desktop', handlers: [{ isWindowShown }] }]);
  const app = await open({ isAdmitted: true });
  const stranger = await open({ isAdmitted: false });

  for (const client of [app.clientOf('https://guest.example/'), stranger.clientOf()])
    await expect(client.isWindowShown()).rejects.toMatchObject({ code: 'edge/denied' });
  expect(isWindowShown).not.toHaveBeenCalled();
  expect(await app.clientOf().isWindowShown()).toBe(true);
  expect(isWindowShown).toHaveBeenCalledExactlyOnceWith(
    {},
    expect.objectContaining({ trustedContents: { role: 'main' }, sender: app.window.page }),
  );
});

test('an action for an account that has left isn’t carried out for the next one', async () => {
  const act = vi.fn();
  const handlers = {
    allowMivrenTraining: act,
    setHostPinnedAgents: act,
    deleteCanvas: act,
    chooseObsidianVault: act,
    updateMivrenAccountName: act,
    setTimeZoneOverride: act,
    disconnectScmConnection: act,
    setOrvoBotAgentSidebarHidden: act,
    getMivrenTrainingSetting: () => Promise.reject(new AccountChangedFailure()),
  };
  const areas = [{ name: 'accounts', handlers: [handlers] }];
  const bob: AuthStatus = { kind: 'logged-in', authId: 'bob', profileReady: true };
  const { clientOf } = await (await serve(areas, bob)).open({ isAdmitted: true });
  const [late, current] = [clientOf(undefined, 'ada'), clientOf(undefined, 'bob')];

  const refusal = { code: ACCOUNT_CHANGED };
  for (const press of [
    late.allowMivrenTraining(),
    late.setHostPinnedAgents({ pinnedAgentIds: [] }),
    late.deleteCanvas({ locator: { kind: 'active-user-store', canvasId: 'beds' } }),
    late.chooseObsidianVault(),
    late.updateMivrenAccountName({ name: 'Ada' }),
    late.setTimeZoneOverride({ timeZone: 'Asia/Tokyo' }),
    late.disconnectScmConnection({ platform: 'github' }),
    late.setOrvoBotAgentSidebarHidden({ agentId: 'ledger', isHidden: true }),
  ])
    await expect(press).rejects.toMatchObject(refusal);
  expect(act).not.toHaveBeenCalled();
  await current.allowMivrenTraining();
  expect(act).toHaveBeenCalledOnce();
  await expect(current.getMivrenTrainingSetting()).rejects.toMatchObject(refusal);
});

test('the account that a page shows isn’t passed on among a call’s arguments', async () => {
  const reportClientFailure = vi.fn(async () => {});
  const { open } = await serve([{ name: 'telemetry', handlers: [{ reportClientFailure }] }]);
  const client = (await open({ isAdmitted: true })).clientOf(undefined, 'ada');
  // A report that may have no other fields.
  const report = {
    kind: 'connect_apps_ready',
    surface: 'section',
    heldAtOpen: 'ready',
    outcome: 'settled',
    rowsShown: true,
    rowsMs: 0,
    serversMs: 0,
  } as const;
  await client.reportClientFailure(report);
  expect(reportClientFailure).toHaveBeenCalledExactlyOnceWith(report, expect.anything());
});

test('a method served by two areas, or by none, stops the start', () => {
  const area = (name: string): ServingArea => ({ name, handlers: [{ isWindowShown: async () => true }] });
  expect(() => createMainEdgeHandlers([area('desktop'), area('box')])).toThrow(
    '"isWindowShown" is served by the areas desktop and box',
  );
  expect(() => createMainEdgeHandlers([area('desktop')])).toThrow('is served by no area');
});

test('a quit waits for running calls, but not for ever', async () => {
  const answers = [Promise.withResolvers<boolean>(), Promise.withResolvers<boolean>()];
  const started: unknown[] = [];
  const isWindowShown = () => answers[started.push(0) - 1]!.promise;
  const { clock, runtime, settled, open } = await serve([{ name: 'desktop', handlers: [{ isWindowShown }] }]);
  const client = (await open({ isAdmitted: true })).clientOf();
  void client.isWindowShown().catch(() => {});
  void client.isWindowShown().catch(() => {});
  await settled();
  const onQuitSettled = vi.fn();
  runtime.life.onQuitSettled(onQuitSettled);

  runtime.life.quit();
  answers[0]!.resolve(true);
  await clock.advance(2_900);
  await settled();
  expect(onQuitSettled).not.toHaveBeenCalled();
  await clock.advance(200);
  await settled();
  expect(onQuitSettled).toHaveBeenCalledOnce();
});
