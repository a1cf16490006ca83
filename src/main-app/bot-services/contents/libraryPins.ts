import { Code } from '@connectrpc/connect';
import { type LibraryPin, parseLibraryPin, PINNED_BOT_GONE } from '../../../contracts/host/libraryPin.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import {
  type OrvoBotLibraryPin,
  OrvoBotLibraryPinMediaKind as MediaKind,
  UserProfileMethods,
} from '../../../proto/duzaziru/v1/user_profile_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';

const PinsService = serviceOf('duzaziru.v1.OrvoBotService', UserProfileMethods);

const MEDIA_KINDS = {
  image: MediaKind.IMAGE,
  video: MediaKind.VIDEO,
  file: MediaKind.FILE,
  link: MediaKind.LINK,
};

function wireTargetOf(pin: LibraryPin) {
  switch (pin.kind) {
    case 'page': {
      const page =
        pin.page.kind === 'canvas'
          ? ({ case: 'canvasId', value: pin.page.canvasId } as const)
          : ({ case: 'documentId', value: pin.page.documentId } as const);
      return { case: 'page', value: { storeId: pin.page.storeId, page } } as const;
    }
    case 'media': {
      const { media } = pin;
      const what = media.kind === 'link' ? { source: media.url } : { source: media.source, name: media.name };
      const postedAtMs = media.timestampMs === null ? undefined : BigInt(Math.round(media.timestampMs));
      return { case: 'media', value: { kind: MEDIA_KINDS[media.kind], ...what, postedAtMs } } as const;
    }
    case 'external-doc':
      return { case: 'externalDocKey', value: pin.key } as const;
    case 'app':
      return { case: 'appKey', value: pin.key } as const;
  }
}

function pinOf({ target }: OrvoBotLibraryPin): LibraryPin | null {
  if (target.case === 'page') {
    const { storeId, page } = target.value;
    const kind = page.case === 'canvasId' ? 'canvas' : 'document';
    return parseLibraryPin({
      kind: 'page',
      page: { kind, storeId, canvasId: page.value, documentId: page.value },
    });
  }
  if (target.case === 'media') {
    const { source, name, postedAtMs } = target.value;
    const kind = Object.entries(MEDIA_KINDS).find(([, wire]) => wire === target.value.kind)?.[0];
    const timestampMs = postedAtMs === undefined ? null : Number(postedAtMs);
    return parseLibraryPin({ kind: 'media', media: { kind, source, url: source, name, timestampMs } });
  }
  return parseLibraryPin({ kind: target.case === 'appKey' ? 'app' : 'external-doc', key: target.value });
}

const pinsOf = ({ pins }: { pins: OrvoBotLibraryPin[] }) => pins.flatMap((pin) => pinOf(pin) ?? []);

/** Each call answers with all of the Bot's pins that this app can read. */
export function createLibraryPinsClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(PinsService, deps);
  return {
    list: async (agentId: string) => pinsOf(await service().listOrvoBotLibraryPins({ agentId }, callOptions)),
    async set(agentId: string, given: LibraryPin, isPinned: boolean): Promise<LibraryPin[]> {
      const pin = { target: wireTargetOf(given) };
      try {
        return pinsOf(await service().setOrvoBotLibraryPin({ agentId, pin, isPinned }, callOptions));
      } catch (error) {
        if (!isConnectError(error, Code.NotFound)) throw error;
        throw new EdgeCallFailure({ code: PINNED_BOT_GONE, detail: error.rawMessage });
      }
    },
    async merge(agentId: string, given: readonly LibraryPin[]): Promise<LibraryPin[] | 'absent'> {
      const pins = given.map((pin) => ({ target: wireTargetOf(pin) }));
      try {
        return pinsOf(await service().mergeOrvoBotLibraryPins({ agentId, pins }, callOptions));
      } catch (error) {
        if (isConnectError(error, Code.NotFound)) return 'absent';
        throw error;
      }
    },
  };
}
