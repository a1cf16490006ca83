import type { TemplateExportPayload } from '../../../../contracts/host/botTemplates.ts';
import type { TemplateImportEntry } from '../../../../foundation/deeplink/templateLinks.ts';
import { skillKeyOf } from '../../../../foundation/model/bots/skillNames.ts';
import type { Client } from '../../../client/client.ts';
import { sendPromptWithEffects } from '../../../client/send/sendPrompt.ts';
import { TEMPLATES_AREA } from '../../../client/templates/templateReads.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { sendTemplateSetupPrompt } from '../setup/sendSetup.ts';

/** The key of the skill by which a Bot gets its user started. */
const GETTING_STARTED = 'getting-started';

interface AddRequest {
  /** The Bot gets exactly what the user was shown: the backend refuses when another version is active by now. */
  shown: TemplateExportPayload;
  importEntry: TemplateImportEntry;
  onSetupFailed(): void;
}

/**
 * Resolves to the new Bot's id. Null when that fails (the store's attempt says why), and while the Bot is already being
 * made.
 */
export async function addBotFromTemplate(
  client: Client,
  { shown, importEntry, onSetupFailed }: AddRequest,
): Promise<string | null> {
  const { botTemplateImports: imports, roster } = client;
  const { shareId, name, avatarShape, avatarColor, routines, plugins, memory, skills } = shown.view;
  const account = client.accountScope();
  const agentId = imports.beginCreate(shareId);
  if (agentId === null) return null;
  try {
    const { expectedActiveVersion } = shown;
    const wanted = { shareId, agentId, name, avatarShape, avatarColor, expectedActiveVersion, importEntry };
    const { agent, setup } = await roster.createAgentFromTemplate(wanted);
    if (account.aborted) return null;
    imports.completeCreate(shareId);
    if (!setup?.isHandledByServer)
      sendTemplateSetupPrompt({
        agent,
        setup: {
          ...setup,
          automations: routines,
          plugins,
          memories: memory,
          skills,
          gettingStartedSkill: skills.find(({ name: skill }) => skillKeyOf(skill) === GETTING_STARTED)?.name,
        },
        sendPrompt: (args) => sendPromptWithEffects(client, args),
      }).catch((error: unknown) => {
        captureError(error, { area: TEMPLATES_AREA });
        onSetupFailed();
      });
    return agent.id;
  } catch (error) {
    captureError(error, { area: TEMPLATES_AREA, level: 'warning' });
    imports.markFailed(shareId, agentId, error);
    imports.retry(shareId);
    return null;
  }
}
