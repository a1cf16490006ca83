import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { mcpAppCsp } from '../../../foundation/model/connectors/mcpApps.ts';
import { choice, flag, text, trimmedText } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { LinkMetadata } from '../linkMetadata.ts';

/** Content that isn't the app's own, and what a link to it shows. */
export const embeddedContentMethods = {
  openCloudAgent: rpcMethod().args({ ksId: trimmedText, target: rpcOptional(choice('default', 'web')) }),
  getLinkMetadata: rpcMethod<LinkMetadata | null>().args({
    url: text,
    image: rpcOptional(choice('card', 'source')),
    beforeHover: rpcOptional(flag),
  }),
  /** For a frame that shows the document. `activationKey` marks our script's reports that the user has touched it. */
  stageMcpAppDocument: rpcMethod<{ frameUrl: string; activationKey: string }>().args({
    html: text,
    csp: rpcOptional(mcpAppCsp),
    openAiGlobalsJson: rpcOptional(text),
  }),
  stageVisualizationDocument: rpcMethod<{ frameUrl: string }>().args({ html: text }),
};
