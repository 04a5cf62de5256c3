@echo off
rem Opens the register by a double click. This window closes by itself.
cd /d "%~dp0"
where /q node
if errorlevel 1 (
  echo Node is missing. Run the file that ends in x64.msi from https://nodejs.org/dist/latest-v22.x and do this again.
  pause
  exit /b 1
)
if exist scripts\run.mjs (
  node scripts\run.mjs open %*
) else (
  node -e "child_process.spawn(process.execPath, ['dist/main/entry.js'], { detached: true, stdio: 'ignore' }).unref()"
)
if errorlevel 1 pause
