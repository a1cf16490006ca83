import type { CustomizeReference, Reference } from '../client/shellActions.ts';
import type { MarketplaceParams } from '../connectors/marketplace/params.ts';
import type { NavigationActions } from '../platform/navigation/createNavigationRuntime.ts';
import type { EntrypointLink } from '../platform/navigation/entrypointLink.ts';

export type CustomizeTarget =
  | { kind: 'mcp-server'; serverId: string }
  | { kind: 'mcp-install'; name: string }
  | { kind: 'plugin'; pluginId: string; startConnecting?: boolean }
  | { kind: 'skill'; workflowId: string };

/** Tells two requests for the same plugin apart. */
let arrivals = 0;

function customizeFocusOf(target: CustomizeTarget, query?: string): MarketplaceParams {
  switch (target.kind) {
    case 'mcp-server':
      return { focusServerId: target.serverId };
    case 'mcp-install':
      return { focusBrowseQuery: query ?? target.name };
    case 'skill':
      return { focusSkillId: target.workflowId };
    case 'plugin': {
      const { pluginId, startConnecting = false } = target;
      return { focusPlugin: { kind: 'id', pluginId, arrival: ++arrivals, startConnecting } };
    }
  }
}

/** The ways into the marketplace. */
export function customizeOpeners(
  navigation: Pick<NavigationActions, 'open' | 'prepare'>,
  linkOf: (focus: MarketplaceParams) => EntrypointLink,
) {
  const open = (focus: MarketplaceParams) => void navigation.open(linkOf(focus));
  return {
    openCustomize: Object.assign(() => open({}), { prepare: () => navigation.prepare(linkOf({})) }),
    openSkills: (skillId?: string) => open(skillId === undefined ? {} : { focusSkillId: skillId }),
    openConnectorBrowse: () => open({ focusBrowseQuery: '' }),
    openReference: Object.assign(
      (target: CustomizeTarget, query?: string, extra?: MarketplaceParams) =>
        open({ ...customizeFocusOf(target, query), ...extra }),
      {
        prepare: (target: CustomizeTarget, query?: string) =>
          navigation.prepare(linkOf(customizeFocusOf(target, query))),
      },
    ),
  };
}

/** What a chip or a card names, where the marketplace has it. */
export function customizeTargetOf({ kind, id }: Reference, label: string): CustomizeTarget | null {
  switch (kind) {
    case 'mcp-server':
      return { kind, serverId: id };
    case 'mcp-install':
      return { kind, name: label || id };
    case 'plugin':
      return { kind, pluginId: id };
    default:
      return null;
  }
}

/** What the shell's `openCustomize` is given. */
export function marketplaceParamsOf(reference: CustomizeReference): MarketplaceParams {
  if (reference.kind === 'bot')
    return {
      marketplaceFocus: { arrival: 'bots' },
      ...(reference.id !== undefined && { focusBot: reference.id }),
    };
  if (reference.kind === 'mac-app') return { focusMacApp: reference.app };
  const { id: pluginId, isToConnect = false, slackThread, returnQuery } = reference;
  return {
    ...customizeFocusOf({ kind: 'plugin', pluginId, startConnecting: isToConnect }),
    ...(slackThread && { slackThread }),
    ...(returnQuery && { searchReturnQuery: returnQuery }),
  };
}
