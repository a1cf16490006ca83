import type { MarketplaceListing } from '../../../contracts/host/botContents.ts';
import {
  BotMarketplaceMethods,
  type PublicOrvoBotMarketplaceListing,
} from '../../../proto/duzaziru/v1/bot_marketplace_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';

const MarketplaceService = serviceOf('duzaziru.v1.OrvoBotService', BotMarketplaceMethods);

const PAGE_SIZE = 100;
const MOST_PAGES = 20;

/** A listing that makes no sense doesn't hide the others. */
function listingsOf(wires: readonly PublicOrvoBotMarketplaceListing[]): MarketplaceListing[] {
  return wires.flatMap((wire) => {
    const { creator, avatar } = wire;
    return creator && avatar.value !== undefined ? toMarketplaceListing(wire, creator, avatar.value) : [];
  });
}

function toMarketplaceListing(
  { slug, name, description, category, categories, shareId }: PublicOrvoBotMarketplaceListing,
  creator: NonNullable<PublicOrvoBotMarketplaceListing['creator']>,
  avatar: NonNullable<PublicOrvoBotMarketplaceListing['avatar']['value']>,
): MarketplaceListing {
  return {
    slug,
    name,
    description,
    category,
    categories,
    shareId,
    avatar:
      typeof avatar === 'string'
        ? { kind: 'image', url: avatar }
        : { kind: 'default', shape: avatar.shape, color: avatar.color },
    creator: {
      name: creator.name,
      profilePhotoUrl: creator.profilePhotoUrl,
      handles: { ...creator.handles },
    },
  };
}

/** The Bots that anybody may start from. */
export function createMarketplaceClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(MarketplaceService, deps);
  const readPage = (pageToken: string) =>
    service().listPublicOrvoBotMarketplaceListings({ pageSize: PAGE_SIZE, pageToken }, callOptions);
  return {
    async list() {
      const first = await readPage('');
      const pages = [first];
      for (let page = first; page.nextPageToken !== '' && pages.length < MOST_PAGES; pages.push(page))
        page = await readPage(page.nextPageToken);
      return {
        featuredListings: listingsOf(first.featuredListings),
        listings: pages.flatMap(({ listings }) => listingsOf(listings)),
        allCategoriesOrder: first.allCategoriesOrder,
      };
    },
  };
}
