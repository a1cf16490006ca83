/** Tells the parent which of the app's addresses give an answer of any kind here. */
async function answeringAddresses() {
  const addresses = [
    'https://app.tamb.invalid/form.html',
    'https://app.tamb.invalid/now/state',
    'https://app.tamb.invalid/w/1',
    'https://tamb-media.tamb.invalid/clip',
    'https://tamb-canvas.tamb.invalid/drawing',
    'tamb-media://image/photo',
  ];
  const byImage = (address) =>
    new Promise((resolve, reject) => {
      const image = new Image();
      image.onload = resolve;
      image.onerror = reject;
      image.src = address;
    });
  // An answer that can't be read is one all the same.
  const ask = (address) =>
    address.startsWith('https:') ? fetch(address, { mode: 'no-cors' }) : byImage(address);
  const answers = await Promise.allSettled(addresses.map(ask));
  return addresses.filter((_, index) => answers[index].status === 'fulfilled');
}

if (parent !== self) void answeringAddresses().then((answering) => parent.postMessage(answering, '*'));
