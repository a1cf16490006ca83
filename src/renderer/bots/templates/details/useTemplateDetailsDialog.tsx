import { type ReactNode, useState } from 'react';
import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';

const DetailsDialog = lazyModule(() => import('./BotTemplateDetailsDialog.tsx')).component(
  (module) => module.BotTemplateDetailsDialog,
);

export interface TemplateDetailsRequest {
  agentId: string;
  template: BotTemplate;
}

export type OpenTemplateDetails = (request: TemplateDetailsRequest) => void;

/** The dialog closes when the surface that opened it turns to another Bot. */
export function useTemplateDetailsDialog(boundAgentId: string | null): {
  open: OpenTemplateDetails;
  dialog: ReactNode;
} {
  const [request, setRequest] = useState<TemplateDetailsRequest | null>(null);
  const [seenAgentId, setSeenAgentId] = useState(boundAgentId);
  if (seenAgentId !== boundAgentId) {
    setSeenAgentId(boundAgentId);
    if (request?.agentId !== boundAgentId) setRequest(null);
  }
  return {
    open: setRequest,
    dialog: request && (
      <DetailsDialog
        template={request.template}
        sourceAgentId={request.agentId}
        onClose={() => setRequest(null)}
      />
    ),
  };
}
