import type { CapacitorConfig } from '@capacitor/cli';

/** The phone app shows the same build as the browser. `npx cap add android` (or `ios`) makes the native project. */
const config: CapacitorConfig = {
  appId: 'org.example.verimo',
  appName: 'Verimo',
  webDir: 'dist/browser',
  plugins: {
    SplashScreen: { launchAutoHide: false, backgroundColor: '#ffffff' },
    // A live update that does not report its start in time gives way to the installed version, for good.
    LiveUpdate: { readyTimeout: 20_000, autoBlockRolledBackBundles: true },
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
};
export default config;
