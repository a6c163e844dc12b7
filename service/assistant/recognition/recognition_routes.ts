/*
 * Issues tokens for reading pictures and speech, and answers the requests that bring them. An app
 * first gets a token for one purpose, with the holder written into it; each later request has its
 * token checked, is counted against a limit, and only then is read. What is found, and what is
 * refused, goes back in the field names of the form that the app expects, which differ between
 * pictures and speech. The keys for tokens and the limits are made once for each call of
 * `recognitionRoutes` and shared by its routes.
 */
import { Limit } from '../../accounts/limit.ts';
import { hashOf } from '../../accounts/sessions.ts';
import type { PictureReader, PictureWord } from '../../pictures/picture_reader.ts';
import { readTimetable } from '../../pictures/timetable/read_timetable.ts';
import { hour, minute, type ServiceClock } from '../../service_clock.ts';
import { type Call, open, type Route, type Routes } from '../../web/call.ts';
import { PlainAnswer } from '../../web/plain_answer.ts';
import { ExplainedRefusal, type Refusal } from '../../web/refusal.ts';
import { notSignedIn, refusalAnswer, refusalBody } from '../refusals.ts';
import { AccessTokens, type TokenPurpose } from './access_tokens.ts';
import { checkRecording, type Listener } from './speech.ts';

/** Addresses at which apps have pictures and recordings read. */
export const recognitionPaths = {
  table: '/rest/2.0/ocr/v1/table',
  general: '/rest/2.0/ocr/v1/general',
  general_basic: '/rest/2.0/ocr/v1/general_basic',
  speech: '/server_api',
} as const;

export type Recognition = keyof typeof recognitionPaths;

interface RecognitionNeeds {
  readonly clock: ServiceClock;
  /**
   * The token of those who have no account. They are trusted like the others only where no strangers can reach the
   * service.
   */
  readonly demo: { readonly token: string; readonly isTrusted: boolean };
  /**
   * Null where there is no reader; a reader that is not ready yet is refused with `onItsWay`
   * instead.
   */
  readonly pictures: PictureReader | null;
  readonly speech: Listener | null;
  /** For tests: answers in place of the readers below, unless it gives null. */
  readonly scripted?: ((name: Recognition, call: Call) => Promise<object | null>) | undefined;
  readonly print: (line: string) => void;
}

const notOffered = () => new ExplainedRefusal('这项功能还没有开通。', 6);
const onItsWay = () =>
  new ExplainedRefusal(
    '首次使用需要联网下载识别图片的组件（约 200 MB），请几分钟后重试；仍不行时，请联网后重新启动应用。',
    6,
  );

/** Apps ask in the form of a public service, which may take the place of this one. */
export function recognitionRoutes(needs: RecognitionNeeds): { routes: Routes; pages: Routes } {
  const { clock, demo, pictures, speech, scripted, print } = needs;
  const tokens = new AccessTokens(clock);
  // Counts pictures and speech together for a holder, while `ofStrangers` counts by kind and
  // origin.
  const perMinute = new Limit(clock, 60, minute);
  const ofStrangers = new Limit(clock, 20, hour);

  function issueToken({ fields, sessionId, token }: Call) {
    const purpose: TokenPurpose = fields.text('type') === 'speech' ? 'speech' : 'ocr';
    const isOfDemo = demo.isTrusted && hashOf(token) === hashOf(demo.token);
    // An empty holder means a stranger, who gets a token for pictures but none for speech.
    // `holderOf` reads back only letters, digits, underscores and hyphens, so a holder with other
    // characters would make its token useless.
    const holder = sessionId ?? (isOfDemo ? 'demo' : '');
    if (purpose === 'speech' && holder === '') throw notSignedIn();
    return new PlainAnswer('application/json', JSON.stringify(tokens.issue(purpose, holder)));
  }

  function admit(name: Recognition, holder: string, origin: string): void {
    if (holder !== '') perMinute.count(holder);
    // Each kind counts by itself, as an app may ask for the table and the words of the same picture.
    else ofStrangers.count(`${name} ${origin}`);
  }

  async function answer(name: Recognition, call: Call): Promise<PlainAnswer> {
    const isSpeech = name === 'speech';
    const token = isSpeech ? call.fields.text('token') : call.query.text('access_token');
    // `holderOf` throws before anything is counted, and `admit` before anything is read. A request
    // that fails later has still been counted.
    admit(name, tokens.holderOf(isSpeech ? 'speech' : 'ocr', token), call.origin);
    const begun = clock.instant;
    // A script that gives null, or none at all, leaves the request to the real readers.
    const found = (await scripted?.(name, call)) ?? (await (isSpeech ? listen(call) : read(name, call)));
    const size = call.headers['content-length'];
    // The log never holds what a picture shows or a recording says.
    print(`${name} ${clock.instant - begun} ms, ${size} bytes`);
    return new PlainAnswer('application/json', JSON.stringify(found));
  }

  async function listen({ fields, signal }: Call): Promise<object> {
    if (!speech) throw notOffered();
    const recording = Buffer.from(fields.words('speech'), 'base64');
    // Comes before the recording is handed on, so that one that is too long or unreadable costs no
    // transcription.
    checkRecording(recording);
    return speechAnswer(await speech.listen(recording, signal));
  }

  async function read(name: Recognition, { fields, signal }: Call): Promise<object> {
    if (!pictures) throw notOffered();
    // Asked on each request, so pictures are read as soon as the reader is ready, without new
    // routes.
    if (!pictures.isReady) throw onItsWay();
    const words = await pictures.read(Buffer.from(fields.words('image'), 'base64'), signal);
    return name === 'table' ? tableAnswer(readTimetable(words)) : wordsAnswer(words);
  }

  // 61 seconds at 32,000 bytes each are about 2.6 million characters in base64, which fits into
  // the 3,000,000 bytes for speech.
  const route = (name: Recognition): Route => ({
    ...open(call => answer(name, call)),
    refusalAnswer: name === 'speech' ? speechRefusal : pictureRefusal,
    mostBytes: name === 'speech' ? 3_000_000 : 6_000_000,
  });
  const names = Object.keys(recognitionPaths) as Recognition[];
  // The token route refuses in the assistant's usual form, the others in the form of their own
  // kind.
  return {
    routes: { 'GET /baidu/token': { ...open(issueToken), refusalAnswer } },
    pages: Object.fromEntries(names.map(name => [`POST ${recognitionPaths[name]}`, route(name)])),
  };
}

export function speechAnswer(text: string): object {
  return { err_no: 0, result: [text] };
}

/**
 * Without any cells the list is empty, rather than holding a table with nothing in it.
 */
export function tableAnswer(body: ReturnType<typeof readTimetable>): object {
  return { tables_result: body.length > 0 ? [{ body }] : [] };
}

export function wordsAnswer(words: readonly Pick<PictureWord, 'words' | 'corners'>[]): object {
  return {
    words_result: words.map(({ words, corners }) => {
      // The upright box around a word that may be tilted: corners (10,5), (50,9), (49,20) and
      // (9,16) give left 9, top 5, width 41 and height 15. It takes at least one corner, as
      // `Math.min` of nothing is Infinity.
      const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
      const [left, top] = [Math.min(...xs), Math.min(...ys)];
      const location = { left, top, width: Math.max(...xs) - left, height: Math.max(...ys) - top };
      return { words, location };
    }),
  };
}

function pictureRefusal(refusal: Refusal): PlainAnswer {
  const { errcode, errmsg } = refusalBody(refusal);
  return refusalInForm(refusal, { error_code: errcode, error_msg: errmsg });
}

function speechRefusal(refusal: Refusal): PlainAnswer {
  const { errcode, errmsg } = refusalBody(refusal);
  return refusalInForm(refusal, { err_no: errcode, err_msg: errmsg });
}

/**
 * Takes the status straight from the refusal; the code in the body is what differs by form.
 */
function refusalInForm({ status }: Refusal, body: object): PlainAnswer {
  return new PlainAnswer('application/json', JSON.stringify(body), { status });
}
