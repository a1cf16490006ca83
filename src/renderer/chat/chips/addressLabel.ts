import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { pullRequestLabel } from '../../client/rich-text/referenceNodes.ts';
import { classifyChipLink } from './classifyChipLink.ts';

/** What stands for an address that was written without words: its short form, or the number of a pull request. */
export function addressLabel(address: string): string {
  const href = /^www\./i.test(address) ? `http://${address}` : address;
  const link = classifyChipLink(href);
  return link.kind === 'pr' ? pullRequestLabel(link.prLink.prNumber) : shortWebAddress(href);
}
