import type { ReactNode } from 'react';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { AvatarClientContext } from '../../../avatars/avatarClient.ts';
import type { Client } from '../../../client/client.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { RichTextTrustScope } from '../markdownContext.tsx';

const rows = [
  { id: 'bot-1', name: 'Juniper' },
  { id: 'bot-2', name: 'Juniper Berry' },
];

const nothingRead = createCell({ status: 'empty' });

/** Mounts a view of message text, with the little that it needs of a client: two Bots, and a way to open links. */
export async function mountProse(view: ReactNode, { isTrusted = true } = {}) {
  const opened: string[] = [];
  const client = {
    desktop: {
      openExternal: async ({ url }: { url: string }) => void opened.push(url),
      reportCodeHighlight: async () => {},
    },
    roster: {
      snapshots: createCell({ agents: { rows }, agentsById: new Map(rows.map((row) => [row.id, row])) }),
    },
    agentTasks: { snapshotsFor: () => nothingRead, seenTaskSnapshots: createCell(new Map()) },
    workflows: { snapshotsFor: () => nothingRead },
    prReview: { load: async () => {}, snapshots: nothingRead },
    cloudAgents: { watchName: () => createCell(undefined) },
    experiments: { snapshots: createCell(null) },
    featureGateSnapshot: { snapshots: createCell({ gates: null }) },
    auth: { snapshots: createCell({ status: { kind: 'logged-out' } }) },
  } as unknown as Client;
  const around = (children: ReactNode) => (
    <TambClientProvider client={client}>
      <AvatarClientContext value={client}>
        <RichTextTrustScope isTrusted={isTrusted}>{children}</RichTextTrustScope>
      </AvatarClientContext>
    </TambClientProvider>
  );
  const { container, render } = await mount(around(view));
  return { container, opened, render: (next: ReactNode) => render(around(next)) };
}
