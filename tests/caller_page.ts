import type { Description } from '@server/call/wire';

declare global {
  var caller: ReturnType<typeof startCaller>;
  /** Sends a description over the websocket. */
  function sendDescription(description: Description): Promise<void>;
  function packMessage(description: Description): Promise<number[]>;
  function unpackMessage(bytes: number[]): Promise<Description>;
}

/** The page's side of a `Caller`. It is sent to the browser as text, so it uses nothing from outside. */
export function startCaller(dcSignaling: boolean) {
  const [SDP, LOCK, UNLOCK] = [3, 7, 8];
  const peer = new RTCPeerConnection();
  const channel = peer.createDataChannel('calls-dc');
  channel.binaryType = 'arraybuffer';
  let onLockAnswer = (_isGranted: boolean) => {};

  channel.onmessage = async ({ data }) => {
    const bytes = [...new Uint8Array(data)];
    if (bytes[0] === LOCK) onLockAnswer(bytes[1] === 0xc3);
    if (bytes[0] === SDP) await signal(await unpackMessage(bytes));
  };
  peer.onnegotiationneeded = () => describe('offer');
  peer.ontrack = ({ track, transceiver }) => {
    // The app does so too.
    if (track.kind === 'video') transceiver.direction = 'sendrecv';
    const player = document.body.appendChild(document.createElement('video'));
    Object.assign(player, { autoplay: true, srcObject: new MediaStream([track]) });
  };

  async function describe(type: Description['type']) {
    await peer.setLocalDescription();
    const description = { type, sdp: peer.localDescription?.sdp ?? '' };
    if (dcSignaling && channel.readyState === 'open') channel.send(Uint8Array.from(await packMessage(description)));
    else await sendDescription(description);
  }

  async function signal(description: Description) {
    await peer.setRemoteDescription(description);
    if (description.type === 'offer') await describe('answer');
    else if (channel.readyState === 'open') channel.send(Uint8Array.of(UNLOCK));
  }

  async function lock() {
    const ask = () => {
      channel.send(Uint8Array.of(LOCK));
      return new Promise<boolean>((resolve) => {
        onLockAnswer = resolve;
      });
    };
    while (channel.readyState !== 'open' || !(await ask())) await new Promise((resolve) => setTimeout(resolve, 50));
  }

  /** Gives a stream of a slide with a clock on it. The clock is there because a canvas sends only when it changes. */
  function slide() {
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 });
    const pen = canvas.getContext('2d');
    setInterval(() => {
      if (!pen) return;
      pen.fillStyle = '#1c58d9';
      pen.fillRect(0, 0, canvas.width, canvas.height);
      Object.assign(pen, { fillStyle: '#fff', font: '48px sans-serif', textAlign: 'center' });
      pen.fillText(new Date().toLocaleTimeString(), canvas.width / 2, canvas.height / 2);
    }, 200);
    return canvas.captureStream();
  }

  const caller = {
    signal,
    async talk() {
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
      await lock();
      for (const track of stream.getTracks()) peer.addTrack(track, stream);
    },
    async share() {
      await lock();
      for (const track of slide().getTracks()) peer.addTransceiver(track, { direction: 'sendonly' });
    },
    /** How many voices have made a sound so far, and how many screens a picture. */
    async received() {
      const lines: RTCInboundRtpStreamStats[] = [...(await peer.getStats()).values()].filter(
        ({ type }) => type === 'inbound-rtp',
      );
      return {
        voices: lines.filter(({ totalAudioEnergy }) => totalAudioEnergy).length,
        screens: lines.filter(({ framesDecoded }) => framesDecoded).length,
      };
    },
  };
  Object.assign(globalThis, { caller });
  return caller;
}
