import type { ServerAddresses } from '../src/platform/device.ts';

export function readServerAddresses(service: string | undefined, isDemo: boolean): ServerAddresses {
  const { env } = process;
  return {
    service,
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
    // A secret of whoever runs the service: only a window that counts something for it gets to know it.
    reportToken: service !== undefined && !isDemo ? readReportToken(env.REPORT_TOKEN) : undefined,
    feedbackEmail: env.FEEDBACK_EMAIL,
  };
}

/** A token in the only form that the service takes. */
function readReportToken(text = ''): string | undefined {
  return /^[\da-f]{48}$/.test(text) ? text : undefined;
}
