import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { choice, flag, text, trimmedText } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

const domains = rpcOptional(rpcArray(text));

/** Content that isn't the app's own, and what a link to it shows. */
export const embeddedContentMethods = {
  openCloudAgent: rpcMethod().args({ ksId: trimmedText, target: rpcOptional(choice('default', 'web')) }),
  getLinkMetadata: rpcMethod<unknown>().args({
    url: text,
    image: rpcOptional(choice('card', 'source')),
    beforeHover: rpcOptional(flag),
  }),
  /** The address of a frame that shows the document. */
  stageMcpAppDocument: rpcMethod<unknown>().args({
    html: text,
    csp: rpcOptional(
      rpcObject({
        connectDomains: domains,
        resourceDomains: domains,
        frameDomains: domains,
        baseUriDomains: domains,
      }),
    ),
    openAiGlobalsJson: rpcOptional(text),
  }),
  stageVisualizationDocument: rpcMethod<unknown>().args({ html: text }),
};
