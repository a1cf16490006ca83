import type { TemplateSetupTerms } from '../../../../contracts/coordinator/methods/roster.ts';
import type { SendPromptArgs } from '../../../client/send/sendPrompt.ts';
import { conversationalSetupPromptOf, type SetupContent, templateSetupPromptOf } from './setupPrompt.ts';

interface SetupSend {
  agent: { id: string; name: string };
  setup: SetupContent & Partial<TemplateSetupTerms> & { gettingStartedSkill?: string | undefined };
  sendPrompt(args: SendPromptArgs): Promise<void>;
}

export async function sendTemplateSetupPrompt({ agent, setup, sendPrompt }: SetupSend): Promise<void> {
  const { isConversationalSetup, isTrustedSource, gettingStartedSkill, ...content } = setup;
  const named = { ...content, name: agent.name };
  const { modelText, visibleText, visibleRichText } = isConversationalSetup
    ? conversationalSetupPromptOf({
        ...named,
        // A stranger's skill is saved, but the Bot isn't told to follow it.
        gettingStartedSkill: isTrustedSource ? gettingStartedSkill : undefined,
      })
    : templateSetupPromptOf(named);
  return sendPrompt({
    agentId: agent.id,
    prompt: modelText,
    richText: visibleRichText,
    conversationNamePrompt: visibleText,
    initiator: 'template_import',
    automationWriteProvenance: isConversationalSetup && isTrustedSource ? 'template_import' : 'untrusted',
  });
}
