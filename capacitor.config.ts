import type { CapacitorConfig } from '@capacitor/cli';

/** The phone app shows the same build as the browser. `npx cap add android` (or `ios`) makes the native project. */
const config: CapacitorConfig = {
  appId: 'org.example.verimo',
  appName: 'Verimo',
  webDir: 'dist/browser',
  plugins: {
    SplashScreen: { launchAutoHide: false, backgroundColor: '#ffffff' },
    LiveUpdate: {
      // A live update that does not report its start in time gives way to the installed version, for good.
      readyTimeout: 20_000,
      autoBlockRolledBackBundles: true,
      /**
       * Phones run only live updates that were signed with the private half of this key, and none while it is empty. It is the
       * text of `public.pem`; keep `private.pem` away from the server:
       *
       *     openssl genrsa -out private.pem 2048 && openssl rsa -in private.pem -pubout -out public.pem
       *
       * The server sends the signature along with the file, in the header `X-Signature`:
       *
       *     openssl dgst -sha256 -sign private.pem update.zip | openssl base64 -A
       */
      publicKey: '',
    },
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
};
export default config;
