/**
 * Stands for the phone's half of the app, as its plugins see it. What they are to hear is told by `phone.tell`, and what
 * they have asked for is in `phone.asked`. Runs in the browser, before the app.
 */
export function actAsPhone() {
  type Fields = Record<string, any>;
  const { localStorage: storage } = window;
  const own = 'phone.';
  const granted = { receive: 'granted' };
  const plugins: Record<string, Record<string, (options: Fields) => unknown>> = {
    App: { getInfo: () => ({ version: '1', build: '1' }), minimizeApp: () => undefined },
    Device: { getId: () => ({ identifier: 'test-phone' }), getInfo: () => ({ platform: 'android' }) },
    NativeSettings: { open: () => ({ status: true }) },
    Preferences: {
      keys: () => ({ keys: Object.keys(storage).flatMap((key) => key.split(own)[1] ?? []) }),
      get: ({ key }) => ({ value: storage.getItem(own + key) }),
      set: ({ key, value }) => storage.setItem(own + key, value),
      remove: ({ key }) => storage.removeItem(own + key),
    },
    PushNotifications: {
      checkPermissions: () => granted,
      register: () => void setTimeout(() => phone.tell('registration', { value: 'token' })),
    },
    SplashScreen: { hide: () => undefined },
  };
  const listeners: Record<string, (data: unknown) => void> = {};
  /** What was told before the app listened: a phone keeps it until then. */
  const kept: Record<string, unknown> = {};
  const phone = {
    plugins,
    asked: [] as string[],
    tell(event: string, data: unknown) {
      if (listeners[event]) listeners[event](data);
      else kept[event] = data;
    },
  };
  Object.assign(window, {
    phone,
    androidBridge: {},
    Capacitor: {
      getPlatform: () => 'android',
      isNativePlatform: () => true,
      PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
        name,
        methods: [
          { name: 'addListener' },
          ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' })),
        ],
      })),
      async nativePromise(plugin: string, method: string, options: Fields) {
        phone.asked.push(`${plugin}.${method}`);
        return plugins[plugin]![method]!(options);
      },
      nativeCallback(_: string, __: string, { eventName }: Fields, listener: (data: unknown) => void) {
        listeners[eventName] = listener;
        if (eventName in kept) setTimeout(() => listener(kept[eventName]));
      },
    },
  });
}
