import { artworks } from './artworks.ts';

export interface MadeUpPage {
  title: string;
  description: string;
  picture?: string;
}

export interface MadeUpSite {
  name: string;
  color: string;
  /** By their paths. */
  pages: Record<string, MadeUpPage>;
}

/** By the first label of their hosts, which all end in `.example.test`. */
export const sites: Record<string, MadeUpSite> = {
  'heron-air': { name: 'Heron Air', color: '#3a6fb5', pages: {} },
  petrel: { name: 'Petrel Airways', color: '#7a55b0', pages: {} },
  swiftwing: { name: 'Swiftwing', color: '#c4622d', pages: {} },
  paths: {
    name: 'Coast Paths',
    color: '#3f8f5f',
    pages: {
      '/coast': {
        title: 'Tenby to Manorbier: seven miles of cliffs and coves',
        description:
          'A half-day walk past Giltar Point and Lydstep Haven, with two steep climbs, a castle at the end and a train back.',
        picture: artworks.coast('#8ec5e8', '#f6ecd4', '#3c86ad', '#5d8450'),
      },
    },
  },
  tides: {
    name: 'Tide Tables',
    color: '#2f7fc1',
    pages: {
      '/tenby': {
        title: 'Tide times for Tenby, the next seven days',
        description:
          'High and low water, sunrise and sunset, and when you can walk out to St Catherine’s Island.',
        picture: artworks.coast('#4d4f86', '#e7a383', '#39477a', '#2c3050'),
      },
    },
  },
  trains: {
    name: 'Westline Trains',
    color: '#c8453b',
    pages: {
      '/': {
        title: 'Timetables and live departures',
        description: 'Trains between Pembroke Dock and Swansea, with this weekend’s engineering works.',
      },
    },
  },
  alder: { name: 'Alder & Ash', color: '#4f8f6a', pages: {} },
  parcels: { name: 'Puffin Post', color: '#e0682f', pages: {} },
  outfitters: {
    name: 'Harbour Outfitters',
    color: '#c98a2b',
    pages: {
      '/flask': {
        title: 'Steel flask, 750 ml',
        description: 'Keeps tea hot for twelve hours. The lid is a cup.',
        picture: artworks.flask,
      },
      '/daypack': {
        title: 'Ridge daypack, 22 l',
        description: 'Waxed canvas, with a rain cover in its base.',
        picture: artworks.daypack,
      },
      '/lantern': {
        title: 'Storm lantern',
        description: 'Forty hours of warm light on one charge.',
        picture: artworks.lantern,
      },
    },
  },
};
