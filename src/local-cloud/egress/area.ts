import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { DEPLOYMENT_MARKER } from '../../contracts/host/egressTunnelWire.ts';
import { BoxMethods, type GetOrvoBotEgressPolicyResponseSchema } from '../../proto/duzaziru/v1/box_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { fetchScript } from './fetchScript.ts';

export type EgressPolicyHabit =
  MessageInitShape<typeof GetOrvoBotEgressPolicyResponseSchema> | 'off' | 'off-for-deployment';

/** The box's traffic through the user's computer. */
export const egressArea = ({ boxes, habits, tunnels }: CloudParts): CloudArea => ({
  methods: [
    backendMethods('OrvoBotService', BoxMethods, {
      getOrvoBotEgressPolicy(_, context) {
        const { egressPolicy = {} } = habits;
        if (!boxes.isRunning(callerOf(context)))
          throw new ConnectError('The box isn’t running.', Code.NotFound);
        if (typeof egressPolicy !== 'string') return egressPolicy;
        const ending = egressPolicy === 'off' ? '.' : ` ${DEPLOYMENT_MARKER}`;
        throw new ConnectError(`The egress tunnel is turned off${ending}`, Code.FailedPrecondition);
      },
    }),
  ],
  scripts: { 'Your network': { fetch: fetchScript(tunnels) } },
});
