import { isKnownPluginId } from '../../../../../foundation/model/connectors/connectorSlugs.ts';
import { report } from '../../reportShape.ts';
import { anything, atLeast0, codeToken, flag, member, optional, text, whole } from '../../rules.ts';

const server = {
  serverName: optional((value): value is string => text(value) && value.length <= 256),
  serverId: optional(codeToken),
  entryPoint: anything,
};

export const connectorAuthClicked = report(server);

/** A connector card that is shown or clicked. */
export const connectorCard = report({
  ...server,
  cardId: optional(codeToken),
  cardSource: optional(member(['bot', 'onboarding', 'routine', 'setup'])),
  cardOrigin: optional(member(['chat', 'thread', 'group_chat', 'voice_call'])),
  agentId: optional(codeToken),
});

export const connectorCardRendered = report(
  {
    connector: (value): value is string => value === 'other' || isKnownPluginId(value),
    headerAction: member(['connect', 'reconnect', 'choose_account', 'none']),
    handoffRow: flag,
    labelInput: flag,
    accountFooter: flag,
    suggestions: flag,
    accountRows: member(['none', 'one', 'several']),
  },
  { exact: true },
);

const heldAtOpen = member(['nothing', 'loading', 'ready', 'failed']);

/** How long a link's preview took to show something. */
export const chipFirstContent = report(
  {
    surface: member(['hover', 'row']),
    hostClass: member(['own', 'code', 'document', 'social', 'video', 'other']),
    heldAtOpen,
    outcome: member(['ready', 'empty', 'failed', 'closed_before_settle']),
    waitMs: atLeast0,
    urlBytes: whole,
  },
  { exact: true },
);

export const connectAppsReady = report(
  {
    surface: member(['marketplace_frame', 'section']),
    heldAtOpen,
    outcome: member(['settled', 'failed', 'closed_before_settle']),
    rowsShown: flag,
    rowsMs: atLeast0,
    serversMs: atLeast0,
  },
  { exact: true },
);
