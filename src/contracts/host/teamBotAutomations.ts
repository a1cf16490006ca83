import { anyValue, flag, number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcRecord } from '../../foundation/validate/rpcValidator.ts';
import type { BotTeamFacts } from './serverRoster.ts';

/** A routine as the box reports it. */
export const automationRecord = rpcObject({
  id: text,
  name: text,
  prompt: text,
  schedule: text,
  triggerDescription: text,
  filePath: text,
  trigger: rpcRecord(anyValue),
  isEnabled: flag,
  createdAt: number,
  runs: rpcArray(anyValue),
});

export type AutomationCapabilities = Record<'canOpen' | 'canToggle' | 'canEdit' | 'canDelete', boolean>;

export type AutomationPolicy = NonNullable<BotTeamFacts['automationPolicy']>;

export interface TeamBotAutomation {
  automationId: string;
  id: string;
  name: string;
  triggerDescription: string;
  triggerPresentation: { version: 1; trigger: Record<string, unknown> } | null;
  schedule: string;
  isEnabled: boolean;
  nextRunAt: number | null;
  createdAt: number;
  runAs: { userId: number | null; displayName: string; isViewer: boolean };
  isTeamAutomation: boolean;
  canSetForTeam: boolean;
  viewerCapabilities: AutomationCapabilities;
  /** Null when the viewer may not see it. */
  record: (Checked<typeof automationRecord> & { viewerCapabilities: AutomationCapabilities }) | null;
}

export type AutomationListing =
  | { kind: 'available'; automations: TeamBotAutomation[]; policy: AutomationPolicy | null }
  | { kind: 'unavailable' };

export type AutomationWrite<Updated> =
  | ({ kind: 'updated' } & Updated)
  | { kind: 'failed'; reason: 'forbidden' | 'not_found' | 'refused' | 'unknown'; message: string | null };
