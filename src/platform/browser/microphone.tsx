import { type Microphone, type OpenMicrophone, samplesPerSecond } from '../microphone.ts';

/** Speech recognition wants the voice unchanged. */
const sound = { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false };

export class BrowserMicrophone implements Microphone {
  async isThere(): Promise<boolean> {
    // `mediaDevices` is missing at addresses without encryption, which anybody could listen to.
    const devices = await navigator.mediaDevices?.enumerateDevices();
    return devices?.some(({ kind }) => kind === 'audioinput') ?? false;
  }

  async open(): Promise<OpenMicrophone | 'refused'> {
    try {
      return hear(await navigator.mediaDevices.getUserMedia({ audio: sound }));
    } catch (error) {
      if (error instanceof DOMException && error.name === 'NotAllowedError') return 'refused';
      throw error;
    }
  }
}

function hear(stream: MediaStream): OpenMicrophone {
  const free = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  const pieces: Blob[] = [];
  const recorder = new MediaRecorder(stream, { audioBitsPerSecond: 128_000 });
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  // The recording also ends by itself, when the microphone is pulled out.
  const hasEnded = new Promise(resolve => recorder.addEventListener('stop', resolve));
  recorder.start();
  return {
    async finish() {
      if (recorder.state !== 'inactive') recorder.stop();
      free();
      await hasEnded;
      const whole = await new Blob(pieces).arrayBuffer();
      const decoder = new OfflineAudioContext({ length: 1, sampleRate: samplesPerSecond });
      return (await decoder.decodeAudioData(whole)).getChannelData(0);
    },
    cancel: free,
  };
}
