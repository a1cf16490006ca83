import { expect, test } from 'vitest';
import { importRefusal, refusalOf } from './importArrows.ts';

const allowed = [
  ['main-app/accounts/area.ts', 'main-core/hostCore.ts'],
  ['main-core/main.ts', 'desktop-runtime/chromium/chromiumRuntime.ts'],
  ['renderer/chat/Row.tsx', 'renderer/client/client.ts'],
  ['renderer/client/client.ts', 'contracts/host/mainEdge.ts'],
  ['renderer/windows/main/main.tsx', 'renderer/commerce-kit/Wallet.tsx'],
  ['main-core/settings/store.test.ts', 'desktop-runtime/double/runtimeDouble.ts'],
  ['local-cloud/gateway/events.ts', 'contracts/coordinator/gatewayWire.ts'],
];
const refused = [
  ['foundation/ports/portFrame.ts', 'desktop-runtime/contract/values.ts'],
  ['renderer/client/client.ts', 'main-app/hostArea.ts'],
  ['contracts/host/mainEdge.ts', 'main-core/hostCore.ts'],
  ['main-core/main.ts', 'main-app/appStage.ts'],
  ['main-core/windows/open.ts', 'desktop-runtime/chromium/chromiumRuntime.ts'],
  ['foundation/clock.ts', 'proto/serviceOf.ts'],
  ['foundation/model/x.ts', 'contracts/host/mainEdge.ts'],
  ['renderer/client/client.ts', 'renderer/chat/Row.tsx'],
  ['renderer/usage/Pane.tsx', 'renderer/billing/Wallet.tsx'],
  ['renderer/chat/Row.tsx', 'renderer/commerce-kit/Wallet.tsx'],
  ['renderer/client/client.ts', 'foundation/durable/durableFile.ts'],
  ['main-app/appStage.ts', 'foundation/page/frame.ts'],
  ['node-agent-coordinator/main.ts', 'local-cloud/main.ts'],
];

test.each(allowed)('%s may import %s', (from, to) => expect(refusalOf(from!, to!)).toBeNull());
test.each(refused)('%s may not import %s', (from, to) =>
  expect(refusalOf(from!, to!)).toEqual(expect.any(String)),
);

test.each([
  'fs',
  'node:fs',
  'fs/promises',
  'undici',
  '../../foundation/system/processAlive.ts',
  '../../contracts/daemon/stateFiles.ts',
])('a page may not import %s, and the host may', (source) => {
  expect(importRefusal('renderer/client/client.ts', source)).toContain('pages have no Node');
  expect(importRefusal('main-app/box/area.ts', source)).toBeNull();
});
