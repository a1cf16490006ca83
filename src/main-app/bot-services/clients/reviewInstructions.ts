import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  OrvoBotApprovalMode as Mode,
  OrvoBotAutoReviewRuleSaveSurface as Surface,
  OrvoBotAutoReviewRuleTextSource as TextSource,
  type OrvoBotUserRuntimeSettings,
} from '../../../proto/duzaziru/v1/user_settings_pb.js';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import { type BotClientDeps, botClient } from './botClient.ts';
import { UserSettingsService } from './runtimeSettings.ts';

const MODES = {
  auto_review: Mode.AUTO_REVIEW,
  read_only: Mode.READ_ONLY,
  run_everything: Mode.RUN_EVERYTHING,
};
const MODE_NAMES = ['auto_review', 'read_only', 'run_everything'] as const;
const SURFACES = {
  draft_card: Surface.DRAFT_CARD,
  approval_card: Surface.APPROVAL_CARD,
  settings: Surface.SETTINGS,
  chat_card: Surface.CHAT_CARD,
};
const TEXT_SOURCES = {
  server_proposal: TextSource.SERVER_PROPOSAL,
  agent_fallback: TextSource.AGENT_FALLBACK,
  recipients_rule: TextSource.RECIPIENTS_RULE,
  user_typed: TextSource.USER_TYPED,
  chat_request: TextSource.CHAT_REQUEST,
};

/** The backend's copy of what the user's Bots may do unasked. Each call is for one account, or isn't sent. */
export function createReviewInstructionsClient(deps: BotClientDeps) {
  const clientOf = (scope: AccountScope) =>
    botClient(UserSettingsService, { ...deps, access: backendAccessForScope(deps.access, scope) });
  return {
    /** Null while no device has saved any. */
    async read(scope: AccountScope): Promise<ReviewInstructions | null> {
      const { service, callOptions } = clientOf(scope);
      return instructionsIn(await service().getOrvoBotUserRuntimeSettings({}, callOptions));
    },
    /** Answers with what the backend has made of it. */
    async write(
      scope: AccountScope,
      { instructions, save }: ArgsOf<'setAutoReviewInstructions'>,
    ): Promise<ReviewInstructions> {
      const { service, callOptions } = clientOf(scope);
      const { approvalMode } = instructions;
      const reply = await service().updateOrvoBotUserRuntimeSettings(
        {
          autoReviewInstructions: { ...instructions, approvalMode: approvalMode && MODES[approvalMode] },
          autoReviewRuleSave: save && {
            surface: SURFACES[save.surface],
            textSource: save.textSource && TEXT_SOURCES[save.textSource],
            connector: save.connector,
          },
        },
        callOptions,
      );
      return instructionsIn(reply) ?? instructions;
    },
  };
}

function instructionsIn({ settings }: { settings?: OrvoBotUserRuntimeSettings }): ReviewInstructions | null {
  const wire = settings?.autoReviewInstructions;
  if (!wire) return null;
  const { isEnabled, allowInstructions, blockInstructions, approvalMode: mode } = wire;
  const approvalMode = MODE_NAMES.find((name) => MODES[name] === mode);
  return { isEnabled, allowInstructions, blockInstructions, ...(approvalMode && { approvalMode }) };
}

export type ReviewInstructionsClient = ReturnType<typeof createReviewInstructionsClient>;
