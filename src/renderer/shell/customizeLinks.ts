import type { NavigationActions } from '../platform/navigation/createNavigationRuntime.ts';
import type { EntrypointLink } from '../platform/navigation/entrypointLink.ts';

/** The parameters of the view of connectors, plugins and skills. */
export interface CustomizeFocus {
  focusServerId?: string;
  focusBrowseQuery?: string;
  focusPlugin?: { kind: 'id'; pluginId: string; arrival: number; startConnecting: boolean };
  focusSkillId?: string;
}

export type CustomizeTarget =
  | { kind: 'mcp-server'; serverId: string }
  | { kind: 'mcp-install'; name: string }
  | { kind: 'plugin'; pluginId: string; startConnecting?: boolean }
  | { kind: 'skill'; workflowId: string };

/** Tells two requests for the same plugin apart. */
let arrivals = 0;

export function customizeFocusOf(target: CustomizeTarget, query?: string): CustomizeFocus {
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

// LATER(marketplace): the shell's actions open the view by these, given its link.
export function customizeOpeners(
  navigation: Pick<NavigationActions, 'open' | 'prepare'>,
  linkOf: (focus: CustomizeFocus) => EntrypointLink,
) {
  const open = (focus: CustomizeFocus) => void navigation.open(linkOf(focus));
  return {
    openCustomize: Object.assign(() => open({}), { prepare: () => navigation.prepare(linkOf({})) }),
    openSkills: (skillId?: string) => open(skillId === undefined ? {} : { focusSkillId: skillId }),
    openConnectorBrowse: () => open({ focusBrowseQuery: '' }),
    openReference: Object.assign(
      (target: CustomizeTarget, query?: string, extra?: CustomizeFocus) =>
        open({ ...customizeFocusOf(target, query), ...extra }),
      {
        prepare: (target: CustomizeTarget, query?: string) =>
          navigation.prepare(linkOf(customizeFocusOf(target, query))),
      },
    ),
  };
}
