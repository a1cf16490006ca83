/**
 * Runs in each document of content that isn't ours, before its own scripts: a connection to a peer would leave the
 * document past its policy.
 */
for (const name of ['RTCPeerConnection', 'webkitRTCPeerConnection']) Reflect.deleteProperty(globalThis, name);
