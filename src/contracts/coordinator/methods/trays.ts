import { text } from '../../../foundation/validate/namedValidators.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';

export interface FailureParams {
  address?: string;
  platform?: string;
  technicalDetail?: string;
}

/** What went wrong with a Bot in the box. No event announces it: it is there when the Bot's turn settles as failed. */
export interface BoxTray {
  id: string;
  kind: 'error';
  agentId: string;
  createdAt: number;
  title: string;
  detail: string;
  severity?: 'info' | 'error';
  errorKind?:
    | 'usage_limit'
    | 'backend_message'
    | 'unknown_failure'
    | 'channel_address_invalid'
    | 'channel_platform_not_connected'
    | 'channel_delivery_failed';
  errorParams?: FailureParams;
}

export const trayMethods = {
  dismissTray: forPerson<null>().args({ id: text }),
  clearTrays: forPerson<null>().noArgs,
  getTrays: inBackground<BoxTray[]>({ reply: { type: 'array' } }).noArgs,
};
