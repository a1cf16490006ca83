import { BotMarketplaceMethods } from '../../proto/duzaziru/v1/bot_marketplace_pb.js';
import { ModelCatalogueMethods } from '../../proto/duzaziru/v1/model_catalogue_pb.js';
import { backendMethods } from '../backend/methods.ts';

const listings = (
  [
    [
      'trip-planner',
      'Trip Planner',
      'Finds flights and stays, and keeps the itinerary.',
      'Travel',
      'cloud',
      'blue',
    ],
    ['inbox-keeper', 'Inbox Keeper', 'Sorts your mail and drafts the replies.', 'Work', 'blob', 'orange'],
  ] as const
).map(([slug, name, description, category, shape, color]) => ({
  slug,
  name,
  description,
  category,
  categories: [category],
  shareId: `sample-${slug}-1`,
  avatar: { case: 'defaultAvatar', value: { shape, color } } as const,
  creator: { name: 'Local Cloud' },
}));

/** What every account can choose from. */
export const catalogueMethods = [
  backendMethods('OrvoBotService', BotMarketplaceMethods, {
    listPublicOrvoBotMarketplaceListings: () => ({
      featuredListings: listings.slice(0, 1),
      listings,
      allCategoriesOrder: listings.map(({ category }) => category),
    }),
  }),
  backendMethods('AiService', ModelCatalogueMethods, {
    availableModels: () => ({ modelNames: ['local-quick', 'local-thorough'] }),
  }),
];
