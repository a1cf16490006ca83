const streets: Readonly<
  Record<string, readonly [street: string, city: string, postalCode: string, state?: string][]>
> = {
  GB: [
    ['Castle Lane', 'Tenby', 'SA70 7BP'],
    ['Castle Street', 'Edinburgh', 'EH2 3AH'],
    ['Harbour Road', 'Falmouth', 'TR11 3QN'],
  ],
  DE: [
    ['Torstraße', 'Berlin', '10119'],
    ['Hafenstraße', 'Hamburg', '20359'],
  ],
  US: [
    ['Castro Street', 'San Francisco', '94114', 'CA'],
    ['Castle Avenue', 'New York', '10026', 'NY'],
  ],
};

/** A few streets of each country, with the number that was typed. */
export function suggestedAddresses(query: string, regionCode: string) {
  const number = /\d+/.exec(query)?.[0] ?? '1';
  const wanted = query.replace(/[\d,]/g, '').trim().toLowerCase();
  return (streets[regionCode] ?? [])
    .filter(([street, city]) => `${street} ${city}`.toLowerCase().includes(wanted))
    .map(([street, locality, postalCode, administrativeAreaCode = '']) => {
      const line = regionCode === 'DE' ? `${street} ${number}` : `${number} ${street}`;
      return {
        id: `${regionCode} ${postalCode} ${number}`,
        mainText: line,
        secondaryText: `${locality} ${postalCode}`,
        address: { regionCode, postalCode, administrativeAreaCode, addressLines: [line], locality },
      };
    });
}
