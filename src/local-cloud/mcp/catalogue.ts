import type { JsonObject } from '@bufbuild/protobuf';
import type { McpServerConfig } from '../../foundation/mcp/mcpConfig.ts';
import { PluginTeamAdminInstallBlockReason as BlockReason } from '../../proto/duzaziru/v1/plugins_pb.js';
import { everydayTeam } from '../world/setup/everydayTeam.ts';
import { SAMPLE_COMMAND } from './programs.ts';
import { addressOfRoad, type Road } from './roads.ts';

export interface CatalogueServer {
  name: string;
  /** How the sample server behind this one is reached. */
  road: Road | 'command';
  /** Set when the app knows the server by a name that never changes. */
  serverIdentifier?: string;
}

export interface CataloguePlugin {
  id: number;
  name: string;
  displayName: string;
  description: string;
  category: string;
  categoryKey: string;
  popularityRank?: number;
  servers?: readonly CatalogueServer[];
  skills?: readonly { name: string; description: string }[];
  /** A JSON schema of the values that the plugin asks for. */
  variables?: JsonObject & { properties: JsonObject };
  /** A team’s Bot may have a key of its own there, as one of the variables. */
  takesServiceAccount?: true;
  blocked?: BlockReason;
  /** Not available yet to the kind of account that the user has. */
  isUnavailable?: true;
  /** Where the service keeps accounts. A sign-in has to name the place, since the service can't find out by itself. */
  dataCenters?: readonly { id: string; label: string }[];
  /** One sign-in can connect all plugins of the suite. */
  isInSuite?: true;
  /** Only this team has it; `isRequired`: all of its members do. */
  team?: { id: number; isRequired?: boolean };
  /** The user has published it. */
  isOwn?: boolean;
  /** The made-up site whose icon it has. */
  site?: string;
}

const TIDES = { name: 'tides', description: 'Finds the next low tide' };

/** What can be installed. Other subjects name plugins of this list, so that an install shows what a Bot has. */
export const catalogue: readonly CataloguePlugin[] = [
  {
    id: 4100,
    name: 'github',
    displayName: 'GitHub',
    description: 'Issues and pull requests',
    category: 'Developer tools',
    categoryKey: 'FEATURED',
    popularityRank: 1,
    servers: [{ name: 'github', road: 'open' }],
  },
  {
    id: 4101,
    name: 'almanac',
    displayName: 'Almanac',
    description: 'Calendars and tide tables',
    category: 'Productivity',
    categoryKey: 'PRODUCTIVITY',
    popularityRank: 2,
    servers: [{ name: 'almanac', road: 'events' }],
    skills: [TIDES],
    site: 'tides',
  },
  {
    id: 4102,
    name: 'calendar',
    displayName: 'Calendar',
    description: 'Appointments, shared or not',
    category: 'Productivity',
    categoryKey: 'PRODUCTIVITY',
    popularityRank: 3,
    servers: [{ name: 'calendar', road: 'locked' }],
    isInSuite: true,
  },
  {
    id: 4103,
    name: 'drive',
    displayName: 'Drive',
    description: 'Files of yours and of your team',
    category: 'Productivity',
    categoryKey: 'PRODUCTIVITY',
    popularityRank: 4,
    servers: [{ name: 'drive', road: 'locked' }],
    isInSuite: true,
  },
  {
    id: 4104,
    name: 'workbench',
    displayName: 'Workbench',
    description: 'Tools that run on your Bot’s computer',
    category: 'Developer tools',
    categoryKey: 'INFRASTRUCTURE',
    servers: [{ name: 'workbench', road: 'command' }],
  },
  {
    id: 4105,
    name: 'weather-station',
    displayName: 'Weather station',
    description: 'Readings of the station on your roof',
    category: 'Home',
    categoryKey: 'PRODUCTIVITY',
    servers: [{ name: 'weather-station', road: 'open' }],
    variables: {
      type: 'object',
      required: ['station', 'apiKey'],
      properties: {
        station: { type: 'string', title: 'Station', description: 'The name on its back' },
        apiKey: { type: 'string', title: 'Key' },
        unit: { type: 'string', title: 'Unit', enum: ['celsius', 'fahrenheit'], default: 'celsius' },
        interval: { type: 'integer', title: 'Minutes between readings', default: 10 },
      },
    },
  },
  {
    id: 4106,
    name: 'night-market',
    displayName: 'Night market',
    description: 'Buys and sells while you sleep',
    category: 'Finance',
    categoryKey: 'FINANCE',
    servers: [{ name: 'night-market', road: 'open' }],
    blocked: BlockReason.TEAM_LIST,
  },
  {
    id: 4107,
    name: 'press-room',
    displayName: 'Press room',
    description: 'The studio’s proofs and print runs',
    category: 'Studio',
    categoryKey: 'PRODUCTIVITY',
    servers: [{ name: 'press-room', road: 'open' }],
    team: { id: everydayTeam.id, isRequired: true },
  },
  {
    id: 4108,
    name: 'studio-handbook',
    displayName: 'Studio handbook',
    description: 'How the studio writes its quotes',
    category: 'Studio',
    categoryKey: 'PRODUCTIVITY',
    skills: [{ name: 'quotes', description: 'Writes a quote as the studio does' }],
    team: { id: everydayTeam.id },
  },
  {
    id: 4109,
    name: 'zell',
    displayName: 'Zell',
    description: 'Posts, and the people whom you follow',
    category: 'Social',
    categoryKey: 'PRODUCTIVITY',
    servers: [{ name: 'zell', road: 'locked' }],
  },
  {
    id: 4110,
    name: 'finance',
    displayName: 'Banks',
    description: 'Balances and payments at your banks',
    category: 'Finance',
    categoryKey: 'FINANCE',
    servers: [{ name: 'finance', road: 'open' }],
  },
  {
    id: 4111,
    name: 'tailscale',
    displayName: 'Tailscale',
    description: 'Machines on your private network',
    category: 'Developer tools',
    categoryKey: 'INFRASTRUCTURE',
    servers: [{ name: 'tailscale', road: 'locked', serverIdentifier: 'tailnet' }],
  },
  {
    id: 4112,
    name: 'fernmail',
    displayName: 'Fernmail',
    description: 'Read, sort and answer your mail',
    category: 'Mail',
    categoryKey: 'MAIL_AND_CALENDAR',
    popularityRank: 5,
    servers: [{ name: 'fernmail', road: 'locked' }],
    isInSuite: true,
  },
  {
    id: 4113,
    name: 'plumnote',
    displayName: 'Plumnote',
    description: 'Write down and find again',
    category: 'Notes',
    categoryKey: 'FILES_AND_NOTES',
    popularityRank: 6,
    servers: [{ name: 'plumnote', road: 'open' }],
  },
  {
    id: 4114,
    name: 'signpost',
    displayName: 'Signpost',
    description: 'Routes, trains and walking times',
    category: 'Travel',
    categoryKey: 'TRAVEL',
    servers: [{ name: 'signpost', road: 'open' }],
  },
  {
    id: 4115,
    name: 'chalkline',
    displayName: 'Chalkline',
    description: 'Measures how a page is doing',
    category: 'Developer tools',
    categoryKey: 'INFRASTRUCTURE',
    servers: [{ name: 'chalkline', road: 'open' }],
    isUnavailable: true,
  },
  {
    id: 4130,
    name: 'zell-money',
    displayName: 'Zell Money',
    description: 'Lets Bots pay from your balance',
    category: 'Finance',
    categoryKey: 'FINANCE',
    servers: [{ name: 'zell-money', road: 'open' }],
  },
  {
    id: 4116,
    name: 'harbour-ledger',
    displayName: 'Harbour ledger',
    description: 'Accounts, invoice by invoice',
    category: 'Finance',
    categoryKey: 'FINANCE',
    servers: [{ name: 'harbour-ledger', road: 'locked' }],
    variables: {
      type: 'object',
      properties: {
        serviceKey: {
          type: 'string',
          title: 'Service key',
          writeOnly: true,
          description: 'From its settings',
        },
      },
    },
    takesServiceAccount: true,
  },
  {
    id: 4120,
    name: 'quickbooks',
    displayName: 'QuickBooks',
    description: 'Invoices, and what they were for',
    category: 'Finance',
    categoryKey: 'FINANCE',
    servers: [{ name: 'quickbooks', road: 'locked' }],
    dataCenters: [
      { id: 'eu', label: 'Europe' },
      { id: 'us', label: 'United States' },
    ],
  },
];

/** Samples that make the marketplace large, to look at and to search. */
export const furtherPlugins = (count = 0): CataloguePlugin[] =>
  Array.from({ length: count }, (_, index) => {
    const { category, categoryKey, description } = catalogue[index % catalogue.length]!;
    const name = `sample-${index + 1}`;
    return {
      id: 20_000 + index,
      name,
      displayName: `Sample ${index + 1}`,
      description,
      category,
      categoryKey,
    };
  });

export const configOf = ({ name, road }: CatalogueServer, backendUrl: string): McpServerConfig =>
  road === 'command'
    ? { command: SAMPLE_COMMAND }
    : { type: road === 'events' ? 'sse' : 'http', url: addressOfRoad(road, { backendUrl, name }) };

export const logoOf = ({ site }: CataloguePlugin): string | undefined =>
  site && `https://${site}.example.test/favicon.ico`;
