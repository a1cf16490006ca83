import {
  BOT_TEMPLATE_SHARE_ID_PATTERN,
  type BotTemplate,
  TEMPLATE_VISIBILITIES,
} from '../../../foundation/model/bots/botTemplate.ts';
import {
  agentId,
  choice,
  flag,
  positiveInteger,
  textMatching,
} from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { ReplySchema } from '../replySchema.ts';

export const TAMB_BOT_TEMPLATE_NOT_FOUND = 'bot-template/not-found';
/** The backend wants a person to look at the template before a Bot is made of it. */
export const AUTO_OPEN_REFUSED = 'bot-template/auto-open-refused';
export const IMPORT_ACCESS_DENIED = 'bot_template_import_access_denied';

export const shareId = textMatching('share id', (value) => BOT_TEMPLATE_SHARE_ID_PATTERN.test(value));

/** How far the open team lets its members share templates. */
export const templateExportPolicy = rpcObject({
  reach: choice('anyone', 'team', 'nobody'),
  hasTeam: flag,
});
export type TemplateExportPolicy = Checked<typeof templateExportPolicy>;

const TEXT_FIELDS = ['shareId', 'name', 'avatarShape', 'avatarColor', 'description', 'shareUrl'];
const reply: ReplySchema = {
  type: 'object',
  required: TEXT_FIELDS,
  properties: Object.fromEntries(TEXT_FIELDS.map((field) => [field, { type: 'string' }])),
};

export const templateMethods = {
  /** Makes the version the one that the link gives. */
  publishBotTemplate: forPerson<BotTemplate>({ reply, servedBy: 'backend' }).args({
    shareId,
    version: positiveInteger,
  }),
  getBotTemplateVersion: forPerson<BotTemplate>({ reply, servedBy: 'backend' }).args({
    shareId,
    version: positiveInteger,
  }),
  getBotTemplateForSourceAgent: forPerson<BotTemplate | null>({
    reply: { anyOf: [reply, { type: 'null' }] },
    servedBy: 'backend',
  }).args({ sourceAgentId: agentId }),
  deleteBotTemplate: forPerson<null>({ servedBy: 'backend' }).args({ shareId }),
  setBotTemplateVisibility: forPerson<BotTemplate>({ reply, servedBy: 'backend' }).args({
    shareId,
    visibility: choice(...TEMPLATE_VISIBILITIES),
  }),
  listBotTemplates: inBackground<BotTemplate[]>({
    reply: { type: 'array', items: reply },
    servedBy: 'backend',
  }).noArgs,
  getBotTemplateExportPolicy: inBackground<TemplateExportPolicy>({
    reply: { type: 'object', required: ['reach', 'hasTeam'] },
    servedBy: 'backend',
  }).noArgs,
};
