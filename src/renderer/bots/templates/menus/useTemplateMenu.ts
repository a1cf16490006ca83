import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { sendPromptWithEffects } from '../../../client/send/sendPrompt.ts';
import { TEMPLATES_AREA } from '../../../client/templates/templateReads.ts';
import { useTemplateExportPolicy, useTemplateOfAgent } from '../../../client/templates/useBotTemplate.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** The Bot does these itself. The prompts are meant for it, so they are never translated. */
const PROMPTS = {
  create: 'Create a shared template of yourself.',
  update: 'Update the shared template of yourself.',
  teamCopy: 'Make a Team Bot copy of yourself for my team',
};

export function useSharePrompt({ id: agentId, name }: AgentRow) {
  const say = useTranslate();
  const showToast = useShowToast();
  const client = useClient();
  const { attempt, isPending } = useAction((prompt: string) =>
    sendPromptWithEffects(client, { agentId, prompt, initiator: 'template_share' }),
  );
  const send = async (wish: keyof typeof PROMPTS) => {
    // The Bot answers in its main chat, and a thread may be open.
    client.selection.select(agentId, { sessionId: '' });
    if (!(await attempt(PROMPTS[wish]))) showToast({ kind: 'error', text: say(text.sendFailed, { name }) });
  };
  return { isPending, send: (wish: keyof typeof PROMPTS) => void send(wish) };
}

export type TemplateMenuState =
  { kind: 'hidden' | 'loading' | 'failed' | 'share' } | { kind: 'delete' | 'update'; template: BotTemplate };

/** A template can always be taken back, also where the team no longer allows making one. */
function stateOf(
  template: BotTemplate | null,
  isAvailable: boolean,
  canCreateFromSource: boolean,
): TemplateMenuState {
  if (template)
    return {
      kind: isAvailable && (template.published || canCreateFromSource) ? 'update' : 'delete',
      template,
    };
  return { kind: isAvailable && canCreateFromSource ? 'share' : 'hidden' };
}

export type TemplateMenu = ReturnType<typeof useTemplateMenu>;

export function useTemplateMenu({
  agent,
  canCreateFromSource,
}: {
  agent: AgentRow;
  canCreateFromSource: boolean;
}) {
  const { botTemplates } = useClient();
  const read = useTemplateOfAgent(agent.id);
  const policy = useTemplateExportPolicy();
  const isOwnBot = !agent.isGroup && agent.viewerIsOwner !== false;
  const isAvailable = isOwnBot && policy !== null && policy.reach !== 'nobody';
  const template = shownValue(read);
  const unread = isAvailable ? (read.status === 'failed' ? 'failed' : 'loading') : 'hidden';
  const state: TemplateMenuState =
    template === undefined ? { kind: unread } : stateOf(template, isAvailable, canCreateFromSource);
  return {
    state,
    canCreateFromSource,
    isShown: state.kind !== 'hidden',
    /** Another computer may have changed it. */
    reload: () => reportOutcome(TEMPLATES_AREA, botTemplates.loadTemplateForSourceAgent(agent.id)),
  };
}
