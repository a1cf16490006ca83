import type { Approval } from '../../../card-formats/approval.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { MAX_RULE_LENGTH } from '../../../foundation/model/settings/autoReviewRules.ts';
import type { OfferedRule } from './answerApproval.ts';
import { text } from './messages.ts';

/** The backend's proposal, or else a rule for just this command. A form's answers are never given in advance. */
export function offeredRuleOf(approval: Approval, { say }: Texts): OfferedRule | undefined {
  const { proposedRule, command, mcpElicitation, toolAction } = approval;
  const rule = (proposedRule?.text ?? (command ? say(text.commandRule, { command }) : '')).trim();
  if (mcpElicitation || rule === '' || rule.length > MAX_RULE_LENGTH) return undefined;
  const replaces = proposedRule?.replaces;
  return {
    change: { effect: 'allow', text: rule, ...(replaces ? { kind: 'update', replaces } : { kind: 'add' }) },
    save: {
      surface: 'approval_card',
      textSource: proposedRule ? 'server_proposal' : 'agent_fallback',
      ...(toolAction && { connector: toolAction.serverName }),
    },
  };
}
