import type { SlackThreadRef } from '../../../foundation/model/connectors/slackThread.ts';
import { choice, flag, nonEmptyText, number, text } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcLiteral,
  rpcObject,
  rpcOptional,
} from '../../../foundation/validate/rpcValidator.ts';
import { MAC_APP_KEYS } from '../mac-apps/macApps.ts';
import type { Pane } from './panes.ts';

/** What the marketplace is opened for. */
export const marketplaceParams = rpcObject({
  /** The palette's query that led here. */
  searchReturnQuery: rpcOptional(nonEmptyText),
  marketplaceFocus: rpcOptional(rpcObject({ arrival: choice('plugins', 'bots') })),
  focusBrowseQuery: rpcOptional(text),
  focusPlugin: rpcOptional(
    rpcObject({
      kind: rpcLiteral('id'),
      pluginId: nonEmptyText,
      /** Tells two requests for the same plugin apart. */
      arrival: number,
      startConnecting: flag,
    }),
  ),
  focusServerId: rpcOptional(nonEmptyText),
  focusSkillId: rpcOptional(nonEmptyText),
  focusBot: rpcOptional(nonEmptyText),
  focusMacApp: rpcOptional(choice(...MAC_APP_KEYS)),
  slackThread: rpcOptional(rpcObject({ team: nonEmptyText, channel: nonEmptyText, threadTs: nonEmptyText })),
});
export type MarketplaceParams = Checked<typeof marketplaceParams>;

export const hasFocusTarget = (params: MarketplaceParams): boolean =>
  [params.focusPlugin, params.focusServerId, params.focusSkillId, params.focusBot, params.focusMacApp].some(
    Boolean,
  );

/** The pane with which the marketplace opens. */
export function arrivalPaneOf(params: MarketplaceParams): Pane {
  const {
    focusPlugin,
    focusServerId,
    focusSkillId,
    focusBot,
    focusMacApp,
    focusBrowseQuery,
    marketplaceFocus,
  } = params;
  const slackThread: SlackThreadRef | undefined = params.slackThread;
  if (focusPlugin) {
    const { pluginId: entryId, startConnecting } = focusPlugin;
    return {
      kind: 'detail',
      target: {
        kind: 'plugin',
        entryId,
        ...(startConnecting && { intent: 'connect' }),
        ...(slackThread && { slackThread }),
      },
    };
  }
  if (focusServerId) return { kind: 'detail', target: { kind: 'installed', serverId: focusServerId } };
  if (focusSkillId) return { kind: 'detail', target: { kind: 'skill', workflowId: focusSkillId } };
  if (focusBot) return { kind: 'detail', target: { kind: 'bot', botSlug: focusBot } };
  if (focusMacApp) return { kind: 'detail', target: { kind: 'mac-app', app: focusMacApp } };
  if (focusBrowseQuery) return { kind: 'detail', target: { kind: 'search', query: focusBrowseQuery } };
  if (marketplaceFocus?.arrival === 'bots')
    return { kind: 'detail', target: { kind: 'plugin-section', sectionKey: 'bots' } };
  return { kind: 'browse' };
}
