import { zonesOfPlace } from '../../calendar_core/time/zone_places.ts';

const longestPlace = 8;

interface ClockOfPlace {
  readonly place: string;
  readonly zone: string;
}

/** The places whose clocks a question is about: 旧金山现在几点, 北京和伦敦的时差. Null for other questions. */
export function readClockQuestion(text: string): readonly ClockOfPlace[] | null {
  const clocks: ClockOfPlace[] = [];
  let rest = '';
  for (let at = 0; at < text.length; ) {
    let length = longestPlace;
    while (length > 1 && zonesOfPlace(text.slice(at, at + length)).length === 0) length--;
    const place = text.slice(at, at + length);
    const [zone] = length > 1 ? zonesOfPlace(place) : [];
    if (zone) clocks.push({ place, zone });
    else rest += place;
    at += length;
  }
  return clockWords.test(rest) ? clocks : null;
}

const clockWords =
  /^(?:现在|目前|当前|[当本]地|[那这][边里]|请问|时间|[是的和跟与比])*(?:几点钟?|(?:什么)?时间|时差|[差早晚]?(?:多少|几)个?小时)(?:是?多少|多[久大]|[了呢啊呀?？。])*$/;
