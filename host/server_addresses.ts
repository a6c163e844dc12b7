import type { ServerAddresses } from '../src/platform/device.ts';

export function readServerAddresses(): ServerAddresses {
  const { env } = process;
  return {
    forecast: env.FORECAST_URL,
    airQuality: env.AIR_QUALITY_URL,
    weather: env.WEATHER_URL,
    daysOff: env.DAYS_OFF_URL,
    outlookClientId: env.OUTLOOK_CLIENT_ID,
    outlookSignIn: env.OUTLOOK_SIGN_IN_URL,
    outlookApi: env.OUTLOOK_API_URL,
    googleClientId: env.GOOGLE_CLIENT_ID,
    googleClientSecret: env.GOOGLE_CLIENT_SECRET,
    googleSignIn: env.GOOGLE_SIGN_IN_URL,
    googleToken: env.GOOGLE_TOKEN_URL,
    googleApi: env.GOOGLE_API_URL,
    pictures: env.PICTURES_URL,
    recordings: env.RECORDINGS_URL,
    reportToken: env.REPORT_TOKEN,
    feedbackEmail: env.FEEDBACK_EMAIL,
  };
}
