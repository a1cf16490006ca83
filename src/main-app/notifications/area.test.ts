import { join } from 'node:path';
import { createBroker, createClient } from 'dbus-native';
import { expect, onTestFinished, test, vi } from 'vitest';
// oxlint-disable-next-line arrows/imports -- the real way to the bus is what this test tries
import { createDesktopServices } from '../../desktop-runtime/chromium/desktop-services/desktopServices.ts';
import { realClock } from '../../foundation/clock.ts';
import { englishTexts } from '../../foundation/messages/testing/englishTexts.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';
import { openBoxBench } from '../box/testing/boxBench.ts';
import { createClientPresence } from '../desktop/presence/clientPresence.ts';
import { createDesktopIdleMonitor } from '../desktop/presence/idleMonitor.ts';
import { createTelemetry } from '../telemetry/telemetry.ts';
import { createNotificationsArea } from './area.ts';

const NAME = 'org.freedesktop.Notifications';
const PATH = '/org/freedesktop/Notifications';

/** A session bus with a notification server that reads markup. */
async function openDesktopBus(folder: string) {
  const listening = Promise.withResolvers<string>();
  const broker = createBroker().listen({ socket: join(folder, 'bus') }, (_, given) =>
    listening.resolve(given),
  );
  onTestFinished(() => void broker.close());
  const address = await listening.promise;
  const server = createClient({ busAddress: address });
  server.connection.on('error', () => {});
  const shown: { title: unknown; body: unknown; isOpen: boolean }[] = [];
  server.exportInterface(
    {
      GetCapabilities: () => ['actions', 'body-markup'],
      Notify: (...message: unknown[]) => shown.push({ title: message[3], body: message[4], isOpen: true }),
      CloseNotification(id: number) {
        shown[id - 1]!.isOpen = false;
        server.sendSignal(PATH, NAME, 'NotificationClosed', 'uu', [id, 3]);
      },
    },
    PATH,
    {
      name: NAME,
      methods: {
        GetCapabilities: ['', 'as', [], ['list']],
        Notify: ['susssasa{sv}i', 'u', [], ['id']],
        CloseNotification: ['u', '', ['id'], []],
      },
    },
  );
  await server.ownName(NAME);
  const env = { DBUS_SESSION_BUS_ADDRESS: address, DBUS_SYSTEM_BUS_ADDRESS: address };
  const services = createDesktopServices({ appName: 'Bots', icon: '', env, idleMsOfScreen: () => null });
  await services.follow();
  const click = (id: number) => server.sendSignal(PATH, NAME, 'ActionInvoked', 'us', [id, 'default']);
  return { notice: services.notice, shown, click };
}

test('a message from a box or server Bot brings one notification, which opens its chat and goes when read', async () => {
  const bench = await openBoxBench();
  onTestFinished(bench.close);
  const { notice, shown, click } = await openDesktopBus(bench.folder);
  const app = await bench.start();
  const { runtime } = app.desktop;
  const opened: string[] = [];
  const area = createNotificationsArea({
    core: {
      runtime: { ...runtime, system: { ...runtime.system, notice } },
      settings: app.settings,
      texts: englishTexts,
      clock: realClock,
    },
    access: bench.access,
    gates: { checkFeatureGate: () => true },
    tracker: app.tracker,
    box: app,
    telemetry: createTelemetry({ senders: null }),
    idle: createDesktopIdleMonitor(runtime.system.power),
    chats: {
      onScreen: () => null,
      openFromNotice: (id) => opened.push(id),
      playChime() {},
      onFocused: () => () => {},
    },
    readServerAgents: async () => [],
  });
  onTestFinished(() => area.dispose?.());
  const page = await app.openPage();
  await page.request();
  await bench.signIn('ada@example.test');
  const { events } = await page.link(1);
  await page.until(() => events.find(({ family }) => family === 'agents-roster-seed'));
  await bench.cloud.control.waitForCalls({ call: 'ReportOrvoBotDesktopActivity', count: 1 });

  const presence = createClientPresence(bench);
  const chat = createTambMivrenBackendClient(
    serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods),
    bench.access,
  );
  const text = '1 < 2 & 3';
  const until = (check: () => void) => vi.waitFor(check);
  for (const [index, [agentId, title]] of (
    [
      [botIds.box, 'Box Bot'],
      [botIds.server, 'Server Bot'],
    ] as const
  ).entries()) {
    await (agentId === botIds.box
      ? page.call('sendPrompt', { agentId, prompt: text, clientNonce: 'one' })
      : chat.sendOrvoBotUserMessage({ agentId, text, messageId: 'two' }));
    await until(() =>
      expect(shown.slice(index)).toEqual([{ title, body: '1 &lt; 2 &amp; 3', isOpen: true }]),
    );
    click(index + 1);
    await until(() => expect(opened.at(-1)).toBe(agentId));
    await presence.report({ agentId, viewing: true });
    await until(() => expect(shown[index]?.isOpen).toBe(false));
  }
  expect(shown).toHaveLength(2);
});
