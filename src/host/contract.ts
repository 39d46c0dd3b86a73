/** What every failed operation of the host rejects with. */
export interface Failure {
  message: string
  code?: string | number
}

export type Listener = (...values: any[]) => void

/** Line between a page and the page that opened it. */
export interface Channel {
  emit(name: string, ...values: unknown[]): void
  on(name: string, listener: Listener): void
  once(name: string, listener: Listener): void
  off(name: string, listener?: Listener): void
}

export interface Storage {
  /** The stored value with its type, "" when there is none. */
  get<T = any>(key: string): T
  set(key: string, value: unknown): void
  remove(key: string): void
  /** Hears of keys that another browser tab has changed. */
  onOtherTab(listener: (key: string) => void): void
  /** The name of this browser tab, the same after a reload. */
  tab(): string
  /** Marks a name as in use until the answer is called or this tab has gone. */
  hold(name: string): () => void
  /** The names that are in use, in whatever tab. */
  held(): Promise<string[]>
}

export interface DeviceInfo {
  platform: string
  osName: string
  brand: string
  theme: 'light' | 'dark'
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  statusBarHeight: number
  safeArea: { top: number; right: number; bottom: number; left: number }
}

export type InterfaceStyle = 'light' | 'dark' | 'auto'

export interface Device {
  info(): DeviceInfo
  setStyle(style: InterfaceStyle): void
  onTheme(listener: (theme: 'light' | 'dark') => void): void
  allowed(permission: string): Promise<boolean>
  openSettings(): Promise<void>
  vibrate(): Promise<void>
  call(number: string): Promise<void>
  openOutside(address: string): Promise<void>
  copy(text: string): Promise<void>
  paste(): Promise<string>
  /** Height of the keyboard in px, 0 when it has closed. Answers the function that stops listening. */
  onKeyboard(listener: (keyboard: { height: number }) => void): () => void
}

export interface PickedPicture {
  path: string
  name: string
  size: number
  type: string
}

/** The part of a picture that the user chooses, in this shape and at most this large, in px. */
export interface Crop {
  width: number
  height: number
  quality: number
}

export interface Pictures {
  pick(options?: {
    count?: number
    source?: ('camera' | 'album')[]
    compressed?: boolean
    crop?: Crop
    /** Called when the user has made his choice: large pictures still take seconds to get ready. */
    onChosen?(): void
  }): Promise<PickedPicture[]>
  /** Shows pictures over the whole screen; answers the menu text chosen there, if any. */
  preview(options: {
    list: string[]
    current?: number
    menu?: string[]
    /** Hears which picture is on show. */
    onChange?(index: number): void
  }): Promise<string | undefined>
  compress(options: { path: string; width?: number; quality?: number }): Promise<string>
  info(path: string): Promise<{ width: number; height: number; source: CanvasImageSource }>
  /** Answers false where the system, or the host itself, tells where it is. */
  saveToAlbum(path: string): Promise<boolean>
}

export interface Codes {
  scan(): Promise<{ text: string; codeType: string }>
  available(): boolean
}

export interface RecordingOptions {
  /** Bytes in a frame. The last one may be shorter. */
  frameSize?: number
  onFrame(frame: ArrayBuffer): void
  /** The microphone has gone, for example to a phone call, and the recording is over. */
  onLost?(): void
}

export interface Recording {
  /** Turns the microphone off, once the last frame has been handed over. `duration` is in ms. */
  stop(): Promise<{ duration: number }>
}

export interface Sound {
  /** Fetches what is needed for both, so that the line may be lost afterwards. */
  load(): Promise<void>
  /** Hands over what is heard as bare samples: 16 kHz, 16 bit, mono. */
  record(options: RecordingOptions): Promise<Recording>
  /** Plays a local file to its end, or until the signal comes. */
  play(path: string, until?: AbortSignal): Promise<void>
}

/** A point in the GCJ-02 system. */
export interface Coordinates {
  longitude: number
  latitude: number
}

export interface Position extends Coordinates {
  name?: string
  address?: string
}

export interface Place {
  /** Where the phone is, in the GCJ-02 system that Chinese maps use. */
  current(): Promise<Position>
  /** Lets the user say where something is, beginning with what is known. */
  choose(known?: Partial<Position>): Promise<Required<Position>>
  /** Opens the place in the phone's own map program. */
  show(position: Position): Promise<void>
}

/** The pictures that a map is made of, for `{x}`, `{y}` and `{z}`, and whom to credit for them. */
export interface MapPictures {
  url: string
  credit: string
}

export interface MapBounds {
  southwest: Coordinates
  northeast: Coordinates
}

/** Something on a map, drawn in the phone's own style: a place, the chosen one, or a group with its count. */
export interface MapMark extends Coordinates {
  id: number
  kind: 'place' | 'chosen' | 'group'
  /** The count of a group; beside a place its name. */
  text: string
  /** Of a group, in px. */
  size?: number
}

/** A map on the screen. */
export interface MapView {
  /** What is in sight. */
  bounds(): Promise<MapBounds>
  centre(): Promise<Coordinates>
  zoom(): Promise<number>
  setZoom(zoom: number): void
  /** Done when the place lies in the middle. */
  moveTo(place: Coordinates): Promise<void>
  /** These marks take the place of those before. */
  mark(marks: readonly MapMark[]): void
  /** Where the phone is. */
  showPhone(place: Coordinates): void
  close(): void
}

export interface MapOptions {
  centre: Coordinates
  zoom: number
  /** Zooming leaves what lies in the middle, wherever the fingers are. */
  keepsMiddle?: boolean
  /** A mark was tapped. */
  onMark?(id: number): void
  /** The user begins to move the map, or it has come to rest with another part in sight. */
  onMove?(state: 'begin' | 'end'): void
}

export interface Maps {
  /** How to learn of the pictures, at once; asked as each map opens. Without pictures it has a plain ground. */
  setPictures(find: () => Promise<MapPictures | undefined>): void
  open(element: HTMLElement, options: MapOptions): Promise<MapView>
}

export interface ShareLink {
  title: string
  /** Where the web build shows it; relative to the app when it has no host. */
  link: string
  summary?: string
  picture?: string
}

/** A card for a chat, which opens a page of the operator's mini program. */
export interface ShareCard extends ShareLink {
  path: string
  programId: string
  programType: number
}

export interface Share {
  card(card: ShareCard): Promise<void>
  /** Leaves the choice of the receiver to the phone's own share sheet. */
  system(link: ShareLink): Promise<void>
  /** Sends a picture, given by its address or local file. */
  picture(path: string): Promise<void>
}

/** What a cloud function answers: an object whose fields the request layer reads. */
export type CloudResult = Record<string, any>

export interface CallOptions {
  requestId?: string
  /** Earlier calls of the same form that nobody answered. The backend knows which of them were carried out. */
  earlier?: string[]
}

export interface Cloud {
  /** `rights` changes with what the caller may do in his company. */
  call(name: string, envelope: unknown, options?: CallOptions): Promise<{ result: CloudResult; rights?: string }>
  upload(file: { path: string; cloudPath: string }): Promise<{ fileID: string }>
  session(): { expires: number }
  /** Takes the login off the phone. */
  forget(): void
  onSessionRefresh(listener: () => void): void
}

/** The phone operator vouches for the number of the phone itself. */
export interface Operator {
  /** Fails when this phone cannot do it. */
  prepare(): Promise<void>
  /** Shows the operator's own page with these two buttons. */
  login(buttons: { confirm: string; other: string }): Promise<CloudResult>
  close(): void
}

export interface SocketOptions {
  protocols?: string[]
  /** Browsers send none. */
  headers?: Record<string, string>
  onOpen?(): void
  onMessage?(data: string | ArrayBuffer): void
  onError?(): void
  /** Also after an error. */
  onClose?(): void
}

export interface Socket {
  /** Does nothing while the socket is not open. */
  send(data: string | ArrayBuffer): void
  close(): void
}

export interface Net {
  socket(address: string, options: SocketOptions): Socket
  /** Fetches a file to the phone, telling how much is there; answers it with the server's status. */
  download(address: string, options?: { onProgress?(percent: number): void }): Promise<{ path: string; status: number }>
  /** Sends data to a service that knows nothing of logins. */
  post(address: string, data: object): Promise<{ status: number; body?: any }>
}

export interface Files {
  /** Makes a local file. */
  write(content: ArrayBuffer, name: string): Promise<string>
  /** Hands a local file to the program that opens its kind. */
  open(path: string, kind: 'xlsx' | 'apk'): Promise<void>
}

export interface Push {
  clientId(): Promise<string>
  onReceive(listener: (message: PushMessage) => void): void
  onClick(listener: (message: PushMessage) => void): void
  notify(message: PushMessage): Promise<void>
}

export interface PushMessage {
  title: string
  content: string
  payload?: { url?: string }
}

export interface Updates {
  /** Looks for a newer version and offers it. Answers whether there is one. */
  check(): Promise<boolean>
}

export interface BleState {
  available: boolean
  discovering: boolean
}
export interface BleDevice {
  deviceId: string
  name?: string
  localName?: string
}
export interface BleCharacteristic {
  uuid: string
  notify: boolean
  read: boolean
  write: boolean
}

/**
 * Bluetooth printers. Failures carry a code: "none" where there is no Bluetooth at all, 10012 for a link that took too
 * long, 10011 for one that needs a code, 10006 for a lost link, 10004 for a service that has gone.
 */
export interface Ble {
  open(): Promise<void>
  state(): Promise<BleState>
  onState(listener: (state: BleState) => void): void
  /** Called by a tap: a browser shows its own list of devices, and answers the one that was chosen there. */
  startScan(): Promise<void>
  stopScan(): Promise<void>
  onFound(listener: (devices: BleDevice[]) => void): void
  found(): Promise<BleDevice[]>
  connect(deviceId: string, options?: { timeout?: number }): Promise<void>
  disconnect(deviceId: string): Promise<void>
  onLink(listener: (link: { deviceId: string; connected: boolean }) => void): void
  services(deviceId: string): Promise<string[]>
  characteristics(deviceId: string, serviceId: string): Promise<BleCharacteristic[]>
  write(piece: {
    deviceId: string
    serviceId: string
    characteristicId: string
    bytes: Uint8Array
    /** Whether the printer is to confirm it, where it can do both. */
    response: boolean
  }): Promise<void>
}

/** One driver answers each of these groups; a phone shell or a test may bring its own. */
export interface Drivers {
  storage: Storage
  device: Device
  pictures: Pictures
  codes: Codes
  sound: Sound
  place: Place
  maps: Maps
  share: Share
  cloud: Cloud
  operator: Operator
  net: Net
  files: Files
  push: Push
  updates: Updates
  ble: Ble
}
