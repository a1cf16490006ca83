import { expect, test } from 'vitest';
import type { AgentAccess } from '../../../contracts/host/botAccess.ts';
import type { AccessCommands } from './accessWrites.ts';
import { planAccessChange, planFirstShare, type ShareWorkspaceOnGrant } from './planAccessChange.ts';
import type { AccessChange } from './vocabulary.ts';

const known: AgentAccess = {
  entries: [],
  teamRowOn: false,
  creatorUserId: 1,
  viewerUserId: 1,
  expectedStateToken: 'a',
  groupsEnabled: false,
  availableRoles: [],
  deletedGroupIds: [],
};
const change: AccessChange = { kind: 'add', principal: { kind: 'person', userId: 2 }, role: 'collaborator' };

test.each(['list', 'first share'])(
  'a caller’s step after a write is done before the Bot is published and the change ends: %s',
  async (way) => {
    const order: string[] = [];
    const commands: AccessCommands = {
      loaded: async () => known,
      async update(plan) {
        const write = plan(known);
        order.push('write');
        return write ? { kind: 'updated', access: { ...known, ...write } } : { kind: 'skipped' };
      },
      resendUnsettled: async () => ({ kind: 'skipped' }),
      isWriting: () => false,
    };
    const shareWorkspaceOnGrant: ShareWorkspaceOnGrant = async (...[by, of, { kind }]) => {
      expect([by, of]).toEqual([commands, change]);
      await new Promise((resolve) => setTimeout(resolve));
      order.push(`step after ${kind}`);
    };
    const publish = async () => {
      order.push('publish');
      return { kind: 'published' } as const;
    };
    const plan =
      way === 'list'
        ? planAccessChange(
            {
              known,
              commands,
              audience: 'private',
              isGrantsOnly: false,
              canPublish: true,
              publish,
              replansAdds: false,
              shareWorkspaceOnGrant,
            },
            change,
          )
        : planFirstShare(async () => commands, change, shareWorkspaceOnGrant);
    expect(await plan!.run()).toEqual({ kind: 'updated' });
    expect(order).toEqual(['write', 'step after updated', ...(way === 'list' ? ['publish'] : [])]);
  },
);
