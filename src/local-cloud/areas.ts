import { accountArea } from './account/area.ts';
import { agentRequestArea } from './agent-requests/area.ts';
import { boxArea } from './box/area.ts';
import { conversationArea } from './conversations/area.ts';
import type { CloudArea, CloudParts } from './parts.ts';

export const areas: readonly ((parts: CloudParts) => CloudArea)[] = [
  accountArea,
  boxArea,
  conversationArea,
  agentRequestArea,
];
