import type { DeviceInfo } from '@capacitor/device';
import { v4 as uuid } from 'uuid';
import { settings } from '../settings';

/** Phones report more fields than the plugin's types declare. */
type DeviceFields = Pick<DeviceInfo, keyof DeviceInfo>;

export interface AppInfo {
  version: string;
  buildNumber: string;
  deviceId: string;
  platform: DeviceInfo['platform'];
  deviceInfo: DeviceFields;
}

/** The phone app's bridge sets this on the window before any script runs. */
const bridge = (globalThis as { Capacitor?: { getPlatform?(): DeviceInfo['platform'] } }).Capacitor;
const platform = bridge?.getPlatform?.() ?? 'web';

const SYSTEMS = { android: /Android/, ios: /iPhone|iPad|iPod/, windows: /Windows/, mac: /Mac/ };

/** The browser's own description of the device, such as `Macintosh; Intel Mac OS X 10_15_7`. */
export function readUserAgent(userAgent: string, manufacturer = ''): DeviceInfo {
  const first = (pattern: RegExp) => pattern.exec(userAgent)?.[1] ?? '';
  const systems = Object.entries(SYSTEMS) as [keyof typeof SYSTEMS, RegExp][];
  return {
    platform: 'web',
    model: first(/Android [^;)]*; ([^;)]+)/) || first(/\(([^;)]+)/),
    operatingSystem: systems.find(([, pattern]) => pattern.test(userAgent))?.[0] ?? 'unknown',
    osVersion: first(/(?:Android|Windows NT|OS X|OS) ([\d._]+)/).replaceAll('_', '.'),
    manufacturer,
    isVirtual: false,
    webViewVersion: first(/(?:Edg|FxiOS|CriOS|Firefox|Chrome|Version)\/([\d.]+)/),
  };
}

function storedId() {
  const key = 'verimo-device-id';
  const id = uuid();
  try {
    const stored = localStorage.getItem(key);
    if (!stored) localStorage.setItem(key, id);
    return stored ?? id;
  } catch {
    // local storage is forbidden or full: the device gets a new id at every start
    return id;
  }
}

/** Describes this device for logs, reports and the server. On a phone it is complete after `loadAppInfo`. */
export const appInfo: AppInfo = {
  version: settings.version,
  buildNumber: settings.buildNumber,
  deviceId: storedId(),
  platform,
  deviceInfo: { ...readUserAgent(navigator.userAgent, navigator.vendor), platform },
};

export async function loadAppInfo() {
  if (platform === 'web') return;
  const { Device } = await import('@capacitor/device');
  const [{ identifier }, deviceInfo] = await Promise.all([Device.getId(), Device.getInfo()]);
  Object.assign(appInfo, { deviceId: identifier, deviceInfo });
}
