import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { installPackages } from './install.mjs'

/**
 * Builds the app and puts it into a native project, `android/` or `ios/`:
 *   npm run pack -- android --mode acme
 * The first run creates the project, later ones update its build and settings.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { mode: { type: 'string', default: 'production' } },
})
const platform = positionals[0]
if (platform !== 'android' && platform !== 'ios') {
  console.error('Name the platform: npm run pack -- android, or ios')
  process.exit(1)
}

const root = fileURLToPath(new URL('..', import.meta.url))
const env = { ...process.env, MODE: values.mode }

function run(command, args) {
  const { status } = spawnSync(command, args, {
    cwd: root,
    env,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}

installPackages()
const { loadEnv } = await import('vite')
const settings = loadEnv(values.mode, root, 'VITE_')
const { VITE_APP_ID: appId, VITE_APP_NAME: appName, VITE_URL_SCHEME: urlScheme } = settings
const packed = lastPacked()
refuseOtherApp()
run('npx', ['vite', 'build', '--mode', values.mode, '--logLevel', 'warn'])

// Only the packing tool needs Node.js 22: npx fetches it where an older one is installed.
const isOld = Number.parseInt(process.versions.node) < 22
const tools = ['@capacitor/cli@~8.6.2', ...(isOld ? ['node@22'] : [])]
const isNew = !existsSync(`${root}${platform}`)
const packages = tools.map((tool) => `--package=${tool}`)
// The next run would take an unfinished project for a finished one.
process.on('exit', (code) => {
  if (isNew && code !== 0) rmSync(`${root}${platform}`, { recursive: true, force: true })
})
if (packed) updateSettings(packed)
run('npx', ['--yes', '--loglevel=error', ...packages, 'cap', isNew ? 'add' : 'sync', platform])
if (isNew) (platform === 'android' ? adaptAndroid : adaptIos)()
if (platform === 'android' && !existsSync(`${root}android/app/google-services.json`)) {
  console.log('\nWithout android/app/google-services.json the app gets no push notifications.')
}

/** The settings of the last run. */
function lastPacked() {
  const place = platform === 'android' ? 'android/app/src/main/assets' : 'ios/App/App'
  const config = `${root}${place}/capacitor.config.json`
  return existsSync(config) ? JSON.parse(readFileSync(config, 'utf8')) : undefined
}

/** A project made for one customer would publish another's build under the first one's name. */
function refuseOtherApp() {
  if (!packed || packed.appId === appId) return
  console.error(
    `${platform}/ is the project of ${packed.appId}: pack ${appId} in a clone of its own.`,
  )
  process.exit(1)
}

/** Updates the app's name and URL scheme, unless they were changed by hand. */
function updateSettings(before) {
  const now = { appName, urlScheme }
  const places = {
    android: {
      appName: [
        'res/values/strings.xml',
        /(<string name="(?:app_name|title_activity_main)">)([^<]*)/g,
      ],
      urlScheme: ['AndroidManifest.xml', /(<data android:scheme=")([^"]*)/g],
    },
    ios: {
      appName: ['Info.plist', /(<key>CFBundleDisplayName<\/key>\s*<string>)([^<]*)/g],
      urlScheme: ['Info.plist', /(<key>CFBundleURLSchemes<\/key>\s*<array>\s*<string>)([^<]*)/g],
    },
  }
  for (const [setting, [name, place]] of Object.entries(places[platform])) {
    const [old, next] = [before[setting], now[setting]].map(inXml)
    if (old === next) continue
    const file = `${platform === 'android' ? 'android/app/src/main' : 'ios/App/App'}/${name}`
    const text = readFileSync(`${root}${file}`, 'utf8')
    const changed = text.replaceAll(place, (all, start, value) =>
      value === old ? start + next : all,
    )
    writeFileSync(`${root}${file}`, changed)
    if (!changed.includes(next))
      console.log(`\n${file} was changed by hand and doesn't get “${now[setting]}”.`)
  }
}

/** Escapes a text as the packing tool does. */
function inXml(text) {
  const escaped = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  return platform === 'android'
    ? escaped.replaceAll(/["']/g, String.raw`\$&`)
    : escaped.replaceAll('>', '&gt;')
}

/** Replaces texts that a new project is known to have. */
function change(file, changes) {
  let text = readFileSync(`${root}${file}`, 'utf8')
  for (const [old, next] of changes) {
    if (!text.includes(old)) throw new Error(`${file} has no ${old}`)
    text = text.replaceAll(old, () => next)
  }
  writeFileSync(`${root}${file}`, text)
}

/** Adds the URL scheme and the camera, forbids backups of the app's data and unencrypted requests. */
function adaptAndroid() {
  const kinds = ['root', 'file', 'database', 'sharedpref', 'external']
  const nothing = kinds.map((kind) => `<exclude domain="${kind}" />`).join('')
  // Since Android 12 `allowBackup="false"` still allows the transfer to another phone.
  writeFileSync(
    `${root}android/app/src/main/res/xml/data_extraction_rules.xml`,
    `<data-extraction-rules>
    <cloud-backup>${nothing}</cloud-backup>
    <device-transfer>${nothing}</device-transfer>
</data-extraction-rules>
`,
  )
  change('android/app/src/main/AndroidManifest.xml', [
    [
      'android:allowBackup="true"',
      `android:allowBackup="false"
        android:dataExtractionRules="@xml/data_extraction_rules"
        android:usesCleartextTraffic="false"`,
    ],
    [
      '</intent-filter>',
      `</intent-filter>

            <intent-filter>
                <action android:name="android.intent.action.VIEW" />
                <category android:name="android.intent.category.DEFAULT" />
                <category android:name="android.intent.category.BROWSABLE" />
                <data android:scheme="${urlScheme}" />
            </intent-filter>`,
    ],
    // Since Android 11 an app finds the camera only when it declares it.
    [
      '</manifest>',
      `
    <queries>
        <intent>
            <action android:name="android.media.action.IMAGE_CAPTURE" />
        </intent>
    </queries>
</manifest>`,
    ],
  ])
}

/** Adds the URL scheme, languages, reasons for the permissions, and forwards the push token to the app. */
function adaptIos() {
  const list = (...items) => `<array>${items.join('')}</array>`
  const text = (value) => `<string>${value}</string>`
  change('ios/App/App/Info.plist', [
    [
      '</dict>\n</plist>',
      `	<key>CFBundleURLTypes</key>
	${list(`<dict><key>CFBundleURLSchemes</key>${list(text(urlScheme))}</dict>`)}
	<key>CFBundleLocalizations</key>
	${list(...['ru', 'en', 'ky', 'uz'].map(text))}
	<key>NSCameraUsageDescription</key>
	${text('Чтобы сделать снимок для сообщения, поста или отчёта')}
	<key>NSMicrophoneUsageDescription</key>
	${text('Чтобы записать видео со звуком')}
	<key>NSPhotoLibraryAddUsageDescription</key>
	${text('Чтобы сохранить картинку из приложения')}
</dict>
</plist>`,
    ],
    [
      '<key>CFBundleDevelopmentRegion</key>\n\t<string>en',
      '<key>CFBundleDevelopmentRegion</key>\n\t<string>ru',
    ],
  ])
  // The web view of iOS before 16.4 shows pages wrongly; Android's oldest one is of the same age.
  change('ios/App/App.xcodeproj/project.pbxproj', [
    ['IPHONEOS_DEPLOYMENT_TARGET = 15.0', 'IPHONEOS_DEPLOYMENT_TARGET = 16.4'],
  ])
  const forward = (name, argument, type, event) => `
    func application(_ application: UIApplication, ${name} ${argument}: ${type}) {
        NotificationCenter.default.post(name: .${event}, object: ${argument})
    }
`
  change('ios/App/App/AppDelegate.swift', [
    [
      '    var window: UIWindow?\n',
      `    var window: UIWindow?
${forward(
  'didRegisterForRemoteNotificationsWithDeviceToken',
  'deviceToken',
  'Data',
  'capacitorDidRegisterForRemoteNotifications',
)}${forward(
        'didFailToRegisterForRemoteNotificationsWithError',
        'error',
        'Error',
        'capacitorDidFailToRegisterForRemoteNotifications',
      )}`,
    ],
  ])
}
