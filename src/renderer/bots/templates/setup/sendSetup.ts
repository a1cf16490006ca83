import type { TemplateSetupTerms } from '../../../../contracts/coordinator/methods/roster.ts';
import type { SendPromptArgs } from '../../../client/send/sendPrompt.ts';
import { conversationalSetupPromptOf, type SetupContent, templateSetupPromptOf } from './setupPrompt.ts';

interface SetupSend {
  agent: { id: string; name: string };
  setup: SetupContent & Partial<TemplateSetupTerms>;
  sendPrompt(args: SendPromptArgs): Promise<void>;
}

export async function sendTemplateSetupPrompt({ agent, setup, sendPrompt }: SetupSend): Promise<void> {
  const { isConversationalSetup, isTrustedSource } = setup;
  const promptOf = isConversationalSetup ? conversationalSetupPromptOf : templateSetupPromptOf;
  const { modelText, visibleText, visibleRichText } = promptOf({ ...setup, name: agent.name });
  return sendPrompt({
    agentId: agent.id,
    prompt: modelText,
    richText: visibleRichText,
    conversationNamePrompt: visibleText,
    initiator: 'template_import',
    automationWriteProvenance: isConversationalSetup && isTrustedSource ? 'template_import' : 'untrusted',
  });
}
