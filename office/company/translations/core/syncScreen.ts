export default `
Showing|Anzeige
Received|Empfangen
Send All|Alles senden
Send Jobs Only|Nur Aufträge senden
Send Codes Only|Nur Listen senden
Send Resources Only|Nur Ressourcen senden
Send Daily Only|Nur Tagesdaten senden
Send Files Only|Nur Dateien senden
Sync Filters|Was empfangen wird
Date From:|Von:
Date To:|Bis:
Job Number:|Auftragsnummer:
Nothing to Sync|Nichts zu senden
The sync list is empty.|Das Büro hat alles.
%1 change pending|%1 Änderung wartet
%1 changes pending|%1 Änderungen warten
Remove from Device|Vom Gerät entfernen
Remove from list|Von der Liste nehmen
The office will never get these changes.|Das Büro wird diese Änderungen nie erhalten.
Keep|Behalten
Other|Sonstiges
Sync in Progress|Abgleich läuft
Sync Complete|Abgleich beendet
Sync Not Complete|Abgleich unvollständig
File sync failed.|Die Dateien wurden nicht gesendet.
Log Details:|Protokoll:
Cancel Sync|Abgleich abbrechen
Still waiting on this device: changes %1, files %2.|Auf diesem Gerät warten noch: Änderungen %1, Dateien %2.
Are you sure you want to remove this item from the sync list? It will not delete any data from the device|Diesen Eintrag wirklich von der Sendeliste nehmen? Auf dem Gerät wird nichts gelöscht.
Remove Item From Sync List|Von der Sendeliste nehmen
Are you sure you want to remove this job from the device? This job is still available in Brantlow|Diesen Auftrag wirklich vom Gerät entfernen? In Brantlow bleibt er erhalten.
Its signatures are on this device only.|Die Unterschriften dazu gibt es nur auf diesem Gerät.
Removed from this device: %1|Von diesem Gerät entfernt: %1
Remove Job from Device|Auftrag vom Gerät entfernen
Settings and codes|Einstellungen und Listen
Times and items|Zeiten und Positionen
Deleted file|Gelöschte Datei
There are warnings in the sync list. Do you wish to continue?|Die Sendeliste enthält Warnungen. Möchten Sie fortfahren?
Sync warning|Warnung zum Abgleich
You have %1 files to sync.\\nThis will take a long time. Are you sure you wish to continue?|Es sind %1 Dateien zu senden.\\nDas dauert lange. Wirklich fortfahren?
Files Warning|Viele Dateien
Start Syncing|Abgleich starten
Tavu will now sync %1 file back to Brantlow. Files include images, reports, signatures and photos. Please do not exit Tavu while syncing is in progress.\\n\\nPress Start to begin|Tavu sendet jetzt %1 Datei an Brantlow. Dateien sind Bilder, Berichte, Unterschriften und Fotos. Bitte lassen Sie Tavu so lange geöffnet.\\n\\nTippen Sie auf Start.
Tavu will now sync %1 files back to Brantlow. Files include images, reports, signatures and photos. Please do not exit Tavu while syncing is in progress.\\n\\nPress Start to begin|Tavu sendet jetzt %1 Dateien an Brantlow. Dateien sind Bilder, Berichte, Unterschriften und Fotos. Bitte lassen Sie Tavu so lange geöffnet.\\n\\nTippen Sie auf Start.
You are currently not connected to WiFi. Syncing files when not on WiFi may incur additional data charges from your provider.\\n\\nAre you sure you want to continue?|Sie sind nicht im WLAN. Ohne WLAN kann das Senden von Dateien Gebühren kosten.\\n\\nWirklich fortfahren?
WiFi Unavailable|Kein WLAN
Do you wish to send the changes on this Job?|Möchten Sie die Änderungen an diesem Auftrag senden?
Do you wish to send the changes on this Daily Item?|Möchten Sie die Änderungen an diesen Tagesdaten senden?
Do you wish to send the changes on this Resource Item?|Möchten Sie die Änderungen an dieser Ressource senden?
Do you wish to send the changes on this Code Item?|Möchten Sie die Änderungen an diesem Listeneintrag senden?
Send Job?|Auftrag senden?
Send Daily Item?|Tagesdaten senden?
Send Resource Item?|Ressource senden?
Send Code Item?|Listeneintrag senden?
The Job has been synced back to Brantlow.|Der Auftrag wurde an Brantlow gesendet.
The Daily Item has been synced back to Brantlow.|Die Tagesdaten wurden an Brantlow gesendet.
The Resource Item has been synced back to Brantlow.|Die Ressource wurde an Brantlow gesendet.
The Code Item has been synced back to Brantlow.|Der Listeneintrag wurde an Brantlow gesendet.
Job Synced Complete|Auftrag gesendet
Daily Item Synced Complete|Tagesdaten gesendet
Resource Item Synced Complete|Ressource gesendet
Code Item Synced Complete|Listeneintrag gesendet
Send File|Datei senden
Send File Failed|Datei nicht gesendet
Do you wish to send the file back to Brantlow?|Möchten Sie die Datei an Brantlow senden?
Send File?|Datei senden?
The File has been synced back to Brantlow.|Die Datei wurde an Brantlow gesendet.
File Synced Complete|Datei gesendet
Sync File|Datei senden
Sync Job|Auftrag abgleichen
Show Jobs Only|Nur Aufträge anzeigen
Jobs Only|Nur Aufträge
Show Codes Only|Nur Listen anzeigen
Code Only|Nur Listen
Show Resources Only|Nur Ressourcen anzeigen
Resource Only|Nur Ressourcen
Show Daily Only|Nur Tagesdaten anzeigen
Daily Only|Nur Tagesdaten
Show Files Only|Nur Dateien anzeigen
Files Only|Nur Dateien
Please connect to the internet to sync.|Für den Abgleich brauchen Sie eine Verbindung zum Internet.
No Internet Connection|Kein Internet
Run Sync|Jetzt abgleichen
The sync list is empty. There is no need to sync back to Brantlow at this time.|Die Sendeliste ist leer. Zurzeit ist nichts an Brantlow zu senden.
Send Current Job|Diesen Auftrag senden
Syncing Employee Record.|Die Daten des Mitarbeiters werden gesendet.
Syncing Event record(s).|Ereignisse werden gesendet.
Syncing other record(s).|Sonstiges wird gesendet.
Syncing Job %1.|Auftrag %1 wird gesendet.
Updating Job %1.|Auftrag %1 wird aktualisiert.
%1 updated.|%1 ist aktualisiert.
%1 items downloaded.|Empfangen: %1.
Sending %1 record.|%1 Eintrag wird gesendet.
Sending %1 records.|%1 Einträge werden gesendet.
Synced %1 record successfully.|%1 Eintrag ist gesendet.
Synced %1 records successfully.|%1 Einträge sind gesendet.
No Updates Downloaded.|Es gibt nichts Neues.
Are you sure you want to cancel this sync?|Diesen Abgleich wirklich abbrechen?
Cancel Sync?|Abgleich abbrechen?
Sync Failed|Abgleich fehlgeschlagen
Sync was cancelled.|Der Abgleich wurde abgebrochen.
Job %1 has started check off %2 but it has not been completed. Do you wish to continue?|Im Auftrag %1 ist die Prüfung %2 begonnen, aber nicht abgeschlossen. Möchten Sie fortfahren?
Jobs with no outstanding syncs that are older than %1 days will be automatically removed from device. Jobs are still available in Brantlow. Select "Keep" if you wish to keep jobs on device.|Aufträge, die älter als %1 Tage sind und nichts mehr zu senden haben, werden vom Gerät entfernt. In Brantlow bleiben sie erhalten. Mit „Behalten“ bleibt ein Auftrag auf dem Gerät.
Send %1, with a warning|%1 senden, mit Warnung
Send %1|%1 senden
Abandon all changes and Logout|Ohne Senden abmelden
Nothing of this type is waiting.|Von dieser Art wartet nichts.
Something went wrong and the sync did not complete. Please try again.|Etwas ist schiefgegangen, der Abgleich ist unvollständig. Bitte versuchen Sie es noch einmal.
Sync Cancelled|Abgleich abgebrochen
The File could not be sent at this time. Please try again later.|Die Datei konnte jetzt nicht gesendet werden. Bitte versuchen Sie es später noch einmal.
`;
