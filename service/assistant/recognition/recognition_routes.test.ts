/*
 * Tests the recognition routes over HTTP, from fetching a token to the answers and refusals that
 * apps get. `ask` sends a picture or a recording in the form its route expects, and `fetchToken`
 * gets the token for it. Answers come from the service's scripted assistant or, in the last test,
 * from a local transcription server.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { StandIn, type StandInAnswer, type StandInRequest } from '../../../tests/servers/stand_in.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { recognitionPaths } from './recognition_routes.ts';

/**
 * Answers every transcription with the same sentence and keeps the last request it answered in
 * `heard`, for the test to look at.
 */
class TranscriptionServer extends StandIn {
  heard: StandInRequest | null = null;

  protected answer(request: StandInRequest): StandInAnswer {
    this.heard = request;
    return { status: 200, body: { text: '春节还有多久' } };
  }

  /**
   * Has a place to be redirected to and repeats the spoken words in its error, so that following
   * the one or passing on the other would show in the test.
   */
  protected refuse(status: number): StandInAnswer {
    return { status, headers: { location: '/elsewhere' }, body: { error: '春节还有多久' } };
  }
}

const lines = ['家长会', '1月8日'];
const sayLines = { words_result: lines.map(words => expect.objectContaining({ words })) };

/**
 * Speech brings its token in the JSON body and leaves the one in the address empty; pictures do
 * the reverse. The picture '/+8=' has to be encoded, as a bare plus sign in a form means a space.
 */
function ask(service: TestService, name: keyof typeof recognitionPaths, token: string, speech = '') {
  const isSpeech = name === 'speech';
  return fetch(`${service.address}${recognitionPaths[name]}?access_token=${isSpeech ? '' : token}`, {
    method: 'POST',
    headers: { 'content-type': `application/${isSpeech ? 'json' : 'x-www-form-urlencoded'}` },
    body: isSpeech ? JSON.stringify({ token, speech }) : `image=${encodeURIComponent('/+8=')}`,
  }).then(response => response.json());
}

async function fetchToken(service: TestService, type: string, session = ''): Promise<string> {
  return String((await service.ask('GET /baidu/token', { type }, session)).access_token);
}

/** Silence in the form in which apps record. */
function recording(seconds: number): string {
  // 44 bytes of header, then 32,000 bytes for each second. The same rate stands at offset 28,
  // where `checkRecording` reads it.
  const bytes = Buffer.alloc(44 + 32_000 * seconds);
  bytes.write('RIFF');
  bytes.write('WAVE', 8);
  bytes.writeUInt32LE(32_000, 28);
  return bytes.toString('base64');
}

test('a token opens the way to what pictures and recordings say, for an hour', async () => {
  const clock = new ManualClock(0);
  await using service = await TestService.start({ clock });
  expect(await service.ask('GET /app/config')).toMatchObject({ ai_speech: false, ai_pictures: false });
  const anna = await service.signUp('anna@example.com', 'secret');
  const token = await fetchToken(service, 'ocr', anna);
  // The token is good, but nothing can read pictures yet.
  expect(await ask(service, 'table', token)).toMatchObject({ error_code: 6 });

  service.assistant.answer('table', [
    ['', '星期一'],
    ['第1节', '英语'],
  ]);
  service.assistant.answer('general', lines.join('\n'));
  // Answers with the length of what it was sent, so 'UklG' comes back as '4'.
  service.assistant.answer('speech', ({ speech }) => `${String(speech).length}`);
  expect(await service.ask('GET /app/config')).toMatchObject({ ai_speech: true, ai_pictures: true });
  // Cells are numbered row by row from 0, so the second cell of the second row is 3.
  const cell = { row_start: 1, row_end: 2, col_start: 1, col_end: 2, words: '英语' };
  expect(await ask(service, 'table', token)).toMatchObject({ tables_result: [{ body: { 3: cell } }] });
  expect(await ask(service, 'general', token)).toEqual(sayLines);
  expect(await ask(service, 'general_basic', token)).toEqual(sayLines);
  expect(await ask(service, 'speech', await fetchToken(service, 'speech', anna), 'UklG')).toEqual({
    err_no: 0,
    result: ['4'],
  });

  // A token for pictures does not open speech, as its purpose is part of what is signed.
  expect(await ask(service, 'speech', token)).toMatchObject({ err_no: 110 });
  // Issued at 0, the token ends at 3,600,000, and that very moment is already too late.
  clock.advance(3_600_000);
  expect(await ask(service, 'table', token)).toMatchObject({ error_code: 110 });
});

test('what reads pictures is offered while it is on its way, and says so', async () => {
  const pictures = { isReady: false, read: async () => [], stop() {} };
  await using service = await TestService.start({ pictures });
  expect(await service.ask('GET /app/config')).toMatchObject({ ai_pictures: true });
  const answer = await ask(service, 'table', await fetchToken(service, 'ocr'));
  // Code 6 also stands for a feature that is not offered, so only the message tells the two apart.
  expect(answer).toMatchObject({ error_code: 6, error_msg: expect.stringContaining('几分钟后重试') });
});

test('without a session there are 20 pictures an hour, and no speech', async () => {
  await using service = await TestService.start();
  expect(await service.ask('GET /baidu/token', { type: 'speech' })).toMatchObject({ status: 401 });
  service.assistant.answer('general', lines.join('\n'));
  const token = await fetchToken(service, 'ocr');
  for (let count = 0; count < 20; count++) expect(await ask(service, 'general', token)).toEqual(sayLines);
  const tooOften = { error_code: -26, error_msg: '操作过于频繁，请稍后再试' };
  // The 21st picture within the hour, as the clock of the limit counts them.
  expect(await ask(service, 'general', token)).toEqual(tooOften);
  // The demo at a service of one's own has no such limit.
  const { token: demo } = await service.startAssistant();
  expect(await ask(service, 'general', await fetchToken(service, 'ocr', demo))).toEqual(sayLines);
});

test('recordings of a minute go to whoever understands them, and nothing comes back but their text', async () => {
  await using server = await new TranscriptionServer().listen();
  const speech = { url: `${server.url}/v1`, key: 'secret', name: 'whisper' };
  await using service = await TestService.start({ speech });
  const token = await fetchToken(service, 'speech', (await service.startAssistant()).token);
  expect(await ask(service, 'speech', token, recording(60))).toEqual({ err_no: 0, result: ['春节还有多久'] });
  expect(server.requests).toEqual(['POST /v1/audio/transcriptions']);
  expect(server.heard?.headers.authorization).toBe('Bearer secret');
  expect(server.heard?.body).toMatch(/name="language"\s+zh\s[\s\S]*name="model"\s+whisper\s/);

  // 62 seconds make 1,984,044 bytes, more than the 1,952,000 that 61 seconds allow. In base64 that
  // is still below the 3,000,000 bytes the route takes, so the refusal comes from the check of the
  // length.
  expect(await ask(service, 'speech', token, recording(62))).toMatchObject({ err_no: 3308 });
  expect(await ask(service, 'speech', token, 'AAAA')).toMatchObject({ err_no: 3301 });
  // A redirect would take the key elsewhere.
  for (const status of [302, 500]) {
    server.mannerOf = () => status;
    const failure = { err_no: 3301, err_msg: '语音识别失败' };
    // The status stands in both lists so that a failing test names it.
    expect([status, await ask(service, 'speech', token, recording(1))]).toEqual([status, failure]);
  }
  // The first recording and the two failures. The recordings refused before never got here, and
  // the redirect was not followed.
  expect(server.requests).toHaveLength(3);
});
