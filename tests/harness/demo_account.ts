export const demoAccount = { email: 'demo@example.com', password: 'qzvf903217' };

/** The environment of the journeys. In it the app has an account for whoever only wants to look. */
export const journeyEnvironment: NodeJS.ProcessEnv = {
  ...process.env,
  VITE_DEMO_EMAIL: demoAccount.email,
  VITE_DEMO_PASSWORD: demoAccount.password,
};
