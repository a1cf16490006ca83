const picture = (shapes: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="630" viewBox="0 0 240 126">${shapes}</svg>`;

const product = (ground: string, shapes: string) =>
  picture(
    `<path fill="${ground}" d="M0 0h240v126H0z"/><ellipse cx="120" cy="112" rx="38" ry="5" opacity=".12"/>${shapes}`,
  );

export const artworks = {
  coast: (sky: string, haze: string, sea: string, land: string) =>
    picture(`<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset="1" stop-color="${haze}"/></linearGradient>
      <path fill="url(#sky)" d="M0 0h240v80H0z"/><circle cx="160" cy="38" r="13" fill="#fff6dc"/>
      <path fill="${sea}" d="M0 76h240v50H0z"/>
      <path stroke="#fff" stroke-linecap="round" opacity=".4" d="M146 84h28M152 91h18M190 102h22M156 110h14"/>
      <path fill="${land}" opacity=".6" d="M40 77c30-20 62-22 92 0z"/>
      <path fill="${land}" d="M0 46c36-8 62 6 78 26 12 16 34 26 52 54H0z"/>
      <path fill="none" stroke="${haze}" stroke-width="2" stroke-linecap="round" stroke-dasharray="4 4" d="M8 56c34 2 44 16 46 30s24 20 34 38"/>`),
  flask: product(
    '#dfe9e4',
    `<rect x="103" y="34" width="34" height="78" rx="8" fill="#2f6b57"/><rect x="104" y="14" width="32" height="22" rx="5" fill="#aab4b6"/>
      <rect x="109" y="44" width="4" height="56" rx="2" fill="#fff" opacity=".25"/>`,
  ),
  daypack: product(
    '#f3e6d2',
    `<path fill="none" stroke="#6b4a2b" stroke-width="4" d="M109 26c0-16 22-16 22 0"/><rect x="87" y="24" width="66" height="88" rx="20" fill="#c9822b"/>
      <path fill="#a8671d" d="M87 44c0-26 66-26 66 0v14H87z"/><rect x="100" y="74" width="40" height="28" rx="6" fill="#a8671d"/>
      <path stroke="#4d341d" stroke-width="4" d="M105 48v18M135 48v18"/>`,
  ),
  lantern: product(
    '#dde2f0',
    `<path fill="none" stroke="#303a5c" stroke-width="3" d="M104 38c-4-32 36-32 32 0"/><rect x="103" y="44" width="34" height="54" rx="10" fill="#ffd98a"/>
      <ellipse cx="120" cy="74" rx="6" ry="11" fill="#fff8e4"/><path fill="#303a5c" d="M106 32h28l7 15H99zM99 96h42v16H99z"/>`,
  ),
};

export const siteIcon = (name: string, color: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 32 32"><rect width="32" height="32" rx="7" fill="${color}"/>
    <text x="16" y="23" text-anchor="middle" font-family="sans-serif" font-size="20" font-weight="700" fill="#fff">${name.charAt(0)}</text></svg>`;
