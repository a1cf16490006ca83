import type { FailureParams } from '../../../contracts/coordinator/methods/trays.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

/** A Bot's last failure, in the user's language where its code is known. */
export function agentRowErrorText(
  { say }: Texts,
  code: string,
  { errorParams = {} }: { errorParams?: FailureParams },
  fallback: string,
): string {
  const { address, platform, technicalDetail } = errorParams;
  const unknown = (detail = fallback) => say(text.unknownFailure, { detail });
  switch (code) {
    case 'usage_limit':
    case 'backend_message':
      return fallback || say(text.undisclosedFailure);
    case 'unknown_failure':
      return unknown(technicalDetail);
    case 'channel_address_invalid':
      return address ? say(text.addressInvalid, { address }) : unknown();
    case 'channel_platform_not_connected':
      return platform ? say(text.platformNotConnected, { platform }) : unknown();
    case 'channel_delivery_failed':
      return platform && technicalDetail
        ? say(text.deliveryFailed, { platform, technicalDetail })
        : unknown();
    default:
      return code;
  }
}
