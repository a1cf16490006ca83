import type { SlackChannel, SlackSharing } from '../../../contracts/host/botAccess.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';

export type SlackSharingChange = ArgsOf<'updateOrvoBotAgentSlackSharing'>['change'];

export interface SlackShareView {
  workspaceName: string;
  isWorkspaceShared: boolean;
  reachesWorkspace: boolean;
  /** Those that have the Bot as a member first, and public ones before private ones. */
  channels: readonly SlackChannel[];
  memberChannelCount: number;
  isEditable: boolean;
}

export function slackShareViewOf(
  sharing: SlackSharing | undefined,
  { isEditable, locale }: { isEditable: boolean; locale: string },
): SlackShareView | null {
  // Where nothing can be shared any more, what was shared can still be taken back.
  if (!sharing?.enabled && !sharing?.workspaceShared && !sharing?.channels.length) return null;
  const channels = sharing.channels.toSorted(
    (a, b) =>
      Number(b.botIsMember) - Number(a.botIsMember) ||
      Number(a.isPrivate) - Number(b.isPrivate) ||
      a.name.localeCompare(b.name, locale),
  );
  return {
    workspaceName: sharing.slackWorkspaceName,
    isWorkspaceShared: sharing.workspaceShared,
    reachesWorkspace: sharing.workspaceReach,
    channels,
    memberChannelCount: channels.filter(({ botIsMember }) => botIsMember).length,
    isEditable,
  };
}

export const SLACK_CHANNEL_SHARING_GATE = 'orvo_bot_slack_channel_sharing';
export const SLACK_WORKSPACE_ACCESS_GATE = 'orvo_bot_slack_show_workspace_access';

export interface SlackShareSurface {
  surface: 'none' | 'channels-drawer' | 'workspace-row';
  /** The view that shows the surface logs their exposure. */
  decidingGates: readonly string[];
}

export function slackShareSurfaceOf(
  view: SlackShareView | null,
  gates: { isChannelSharingOn: boolean; isWorkspaceAccessOn: boolean },
): SlackShareSurface {
  if (!view) return { surface: 'none', decidingGates: [] };
  const decidingGates = [SLACK_CHANNEL_SHARING_GATE];
  if (gates.isChannelSharingOn) return { surface: 'channels-drawer', decidingGates };
  if (!view.isWorkspaceShared) return { surface: 'none', decidingGates };
  return {
    surface: gates.isWorkspaceAccessOn ? 'workspace-row' : 'none',
    decidingGates: [...decidingGates, SLACK_WORKSPACE_ACCESS_GATE],
  };
}

/** What is shown until the backend has answered. */
export function applySlackChange(
  sharing: SlackSharing,
  change: SlackSharingChange,
  candidates: readonly SlackChannel[],
): SlackSharing {
  if (change.kind === 'share-workspace' || change.kind === 'unshare-workspace')
    return { ...sharing, workspaceShared: change.kind === 'share-workspace' };
  const others = sharing.channels.filter(({ channelId }) => channelId !== change.channelId);
  if (change.kind === 'remove-channel') return { ...sharing, channels: others };
  const added = candidates.find(({ channelId }) => channelId === change.channelId);
  return added ? { ...sharing, channels: [...others, added] } : sharing;
}

export function holdsSlackChange(
  { workspaceShared, channels }: SlackSharing,
  change: SlackSharingChange,
): boolean {
  if (change.kind === 'share-workspace' || change.kind === 'unshare-workspace')
    return workspaceShared === (change.kind === 'share-workspace');
  return channels.some(({ channelId }) => channelId === change.channelId) === (change.kind === 'add-channel');
}
