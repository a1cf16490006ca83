import type { MarketplaceListing } from '../../../contracts/host/botContents.ts';
import {
  BotMarketplaceMethods,
  type PublicOrvoBotMarketplaceListing,
} from '../../../proto/duzaziru/v1/bot_marketplace_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, requireMember } from '../clients/botClient.ts';

const MarketplaceService = serviceOf('duzaziru.v1.OrvoBotService', BotMarketplaceMethods);

const PAGE_SIZE = 100;
const MOST_PAGES = 20;

function toMarketplaceListing(wire: PublicOrvoBotMarketplaceListing): MarketplaceListing {
  const { slug, name, description, category, categories, shareId } = wire;
  const creator = requireMember('Marketplace listing', 'creator', wire.creator);
  const avatar = requireMember('Marketplace listing', 'avatar', wire.avatar.value);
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
        featuredListings: first.featuredListings.map(toMarketplaceListing),
        listings: pages.flatMap(({ listings }) => listings.map(toMarketplaceListing)),
        allCategoriesOrder: first.allCategoriesOrder,
      };
    },
  };
}
