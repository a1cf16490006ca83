import { accountArea } from './account/area.ts';
import { agentRequestArea } from './agent-requests/area.ts';
import { botArea } from './bots/area.ts';
import { boxArea } from './box/area.ts';
import { conversationArea } from './conversations/area.ts';
import { feedbackArea } from './feedback/area.ts';
import type { CloudArea, CloudParts } from './parts.ts';
import { sharingArea } from './sharing/area.ts';
import { textingArea } from './texting/area.ts';

export const areas: readonly ((parts: CloudParts) => CloudArea)[] = [
  accountArea,
  boxArea,
  botArea,
  conversationArea,
  feedbackArea,
  agentRequestArea,
  sharingArea,
  textingArea,
];
