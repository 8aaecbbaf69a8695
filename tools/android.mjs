// Builds the app for the server in SERVER and updates the Android project.
import { execSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { missingSettings, phoneConfig } from './android/config.mjs'

const missing = missingSettings(process.env)
if (missing.length) {
  console.error(`Nothing was built. Missing:\n  ${missing.join('\n  ')}`)
  process.exit(1)
}

await import('./prepare.mjs')
const { writeLook } = await import('./android/look.mjs')

const run = (command) => execSync(command, { stdio: 'inherit' })
const { SERVER: server, EDITION: edition = 'selvar' } = process.env
const config = phoneConfig({ server, edition })

run('npx vite build')
writeFileSync('capacitor.config.json', JSON.stringify(config, null, 2))
await writeLook(edition)
// The tool needs a newer Node.js than the app; without "@9", npm installs an older version that fits the app's.
run('npx -y -p node@24 -p @capacitor/cli@9 cap sync android')

console.log(`
${config.appName} (${config.appId}) for ${server} is ready. With Android's SDK and JDK 21, this makes the app:
  cd android && ./gradlew assembleDebug    # for testing: app/build/outputs/apk/debug
You can also open the folder "android" in Android Studio, and sign the release there.`)
